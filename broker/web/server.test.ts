/*
 * Tests the personal area through real HTTP requests. Each test starts a broker of its own and
 * talks to it through one function that remembers the session cookie, so the order of the calls
 * matters.
 */
import { type IncomingMessage, request } from "node:http";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test } from "vitest";
import { startBroker } from "../index";

/** A visitor of the personal area, who keeps the cookie. */
async function visitor() {
  const broker = await startBroker({ walk: false });
  onTestFinished(() => broker.close());
  let cookie = "";
  return async (path: string, form?: Record<string, string>) => {
    const answer = await new Promise<IncomingMessage>((resolve, reject) => {
      // All sites share one port, so this header is what leads to the personal area.
      const headers = { host: "my.harbour.example", cookie };
      // Without a form the method stays undefined, which Node sends as GET, and the body is empty.
      request({ host: broker.host, port: broker.webPort, path, method: form && "POST", headers }, resolve)
        .on("error", reject)
        .end(form && String(new URLSearchParams(form)));
    });
    // Keeps the name and value without the attributes. An answer that sets no cookie leaves the
    // old one in force.
    cookie = answer.headers["set-cookie"]?.[0].split(";")[0] ?? cookie;
    return { status: answer.statusCode, location: answer.headers.location, body: await text(answer) };
  };
}

test("the statement needs a login, which leads on in the same language and never to another site", async () => {
  const open = await visitor();
  const { location = "" } = await open("/zh_CN/statement.pdf");
  expect((await open(location, { login: "real", password: "demo" })).status).toBe(403);
  // The failed login has opened no session, so the statement still redirects.
  expect((await open("/en/statement.pdf")).status).toBe(303);

  const real = { login: "real", password: "real" };
  expect((await open(location, real)).location).toBe("/zh_CN/statement.pdf");
  expect((await open("/en/statement.pdf")).body).toMatch(/^%PDF.*5,000\.00 USD/s);
  expect((await open("/login?next=//evil.example", real)).location).toBe("/en");
});

test("money moves by good amounts only", async () => {
  const open = await visitor();
  await open("/en/login", { login: "real", password: "real" });
  // The last amount is one cent above the largest deposit.
  for (const amount of ["", "0", "-5", "1e3", "0.001", "ten", "1000000.01"]) {
    expect((await open("/en/deposits", { amount })).status, amount).toBe(422);
  }
  expect((await open("/en/withdrawal", { amount: "5000.01" })).status).toBe(422);
  await open("/en/deposits", { amount: "250.50" });
  await open("/en/withdrawal", { amount: "1000" });
  // 5,000 + 250.50 - 1,000 = 4,250.50, so the refused amounts have left no trace.
  expect((await open("/")).body).toContain("4,250.50 USD");
});
