/*
 * Runs the one HTTP server behind the broker's sites. Each request is read into a plain object and
 * goes by its host to the personal area or to the other sites; the answer is then written with the
 * common headers.
 */
import { createServer, type IncomingMessage, type Server } from "node:http";
import { text } from "node:stream/consumers";
import type { Office } from "../office";
import resources from "../resources.json";
import { type Asked, BREAK, styleSheet } from "./answers";
import { PersonalArea } from "./personalArea";
import { answerOfSites } from "./sites";

/** As strict as a careful broker's. */
const HEADERS = {
  "cache-control": "no-store",
  "x-frame-options": "DENY",
  "content-security-policy":
    "default-src 'none'; style-src 'self'; form-action 'self'; base-uri 'none'; frame-ancestors 'none'",
};

/** All of the broker's sites at one port, told apart by `Host`. */
export function createWebServer(office: Office): Server {
  const area = new PersonalArea(office);

  function answerTo(asked: Asked) {
    // Served under every host, because the policy above lets a page take styles from its own
    // origin only.
    if (asked.path === "/style.css") return styleSheet;
    const inArea = resources.web.domains.some((domain) => domain.area === asked.host);
    return inArea ? area.answer(asked) : answerOfSites(asked);
  }

  return createServer(async (request, response) => {
    const answer = await read(request)
      .then(answerTo)
      .catch((): typeof BREAK => BREAK);
    if (answer === BREAK) response.destroy();
    else response.writeHead(answer.status ?? 200, { ...HEADERS, ...answer.headers }).end(answer.body);
  });
}

async function read(request: IncomingMessage): Promise<Asked> {
  // The request holds only a path, so the host comes from its header. Parsing separates the port
  // from the host name.
  const { hostname, pathname, searchParams } = new URL(`http://${request.headers.host}${request.url}`);
  return {
    host: hostname,
    path: pathname,
    query: searchParams,
    cookie: request.headers.cookie ?? "",
    form: request.method === "POST" ? new URLSearchParams(await text(request)) : undefined,
  };
}
