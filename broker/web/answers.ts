/*
 * Defines what a web request and its answer look like, and builds the answers' HTML from strings.
 * The small builders return fragments, which callers join and hand to page for the frame around
 * them. Apart from the addresses of links, text goes in as it is, so callers must escape what
 * comes from outside.
 */
import resources from "../resources.json";

export interface Asked {
  readonly host: string;
  readonly path: string;
  readonly query: URLSearchParams;
  readonly cookie: string;
  /** What a form has posted. */
  readonly form: URLSearchParams | undefined;
}

/**
 * The web server fills in status 200 where none is given.
 */
export interface Answer {
  readonly status?: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string;
}

/** In place of an answer: the connection breaks. */
export const BREAK = Symbol();

/**
 * Turns a sign into its numeric reference, so "<" becomes "&#60;". One pass handles all signs, so
 * the "&" of a reference is not escaped again.
 */
export const escaped = (text: string): string =>
  text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * The title, content and site are inserted as HTML, not as plain text.
 */
export function page(title: string, content: string, status = 200, site = resources.company_name): Answer {
  const body = `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<link rel="stylesheet" href="/style.css">
</head>
<body>
<header>${site}</header>
<main><h1>${title}</h1>${content}</main>
</body>
</html>`;
  return { status, headers: { "content-type": "text/html; charset=utf-8" }, body };
}

export const notFound = (): Answer => page("No such page", links({ "/": "Home" }), 404);

/**
 * After 303 the browser fetches the location with GET, so reloading the page that follows does not
 * post the form again.
 */
export const redirect = (location: string, headers = {}): Answer => ({
  status: 303,
  headers: { location, ...headers },
});

/** Names by address. */
export function links(names: Record<string, string>): string {
  const rows = Object.entries(names).map(([address, name]) => `<a href="${escaped(address)}">${name}</a>`);
  return `<div class="links">${rows.join("")}</div>`;
}

/**
 * The browser alone enforces "required" and the attributes, so whoever reads the form must check
 * the values too.
 */
export const field = (label: string, name: string, attributes = ""): string =>
  `<label>${label}<input name="${name}" required ${attributes}></label>`;

/** Posts to the address of its page. */
export const form = (fields: string, button: string, refusal = ""): string =>
  `${refusal && `<p role="alert">${refusal}</p>`}<form method="post">${fields}<button>${button}</button></form>`;

export const styleSheet: Answer = {
  headers: { "content-type": "text/css" },
  body: `
* { box-sizing: border-box; }
body { margin: 0; background: #f2f5f9; color: #152232; font: 16px/1.4 system-ui, sans-serif; }
header { padding: 14px 20px; background: #0d5c63; color: #fff; font-weight: 600; }
main { max-width: 480px; margin: auto; padding: 20px; }
h1 { margin: 0 0 16px; font-size: 22px; }
.links, dl { margin: 16px 0; border-radius: 10px; background: #fff; }
.links a { display: block; padding: 12px 16px; color: #0d5c63; font-weight: 500; text-decoration: none; }
.links a + a { border-top: 1px solid #dde4ec; }
dl { padding: 12px 16px 4px; }
dt, label { color: #4a5b70; font-size: 14px; }
dd { margin: 0 0 8px; font-size: 22px; font-weight: 600; }
input, button { display: block; width: 100%; height: 48px; border-radius: 8px; font: 16px system-ui, sans-serif; }
input { margin: 4px 0 16px; padding: 0 12px; border: 1px solid #74859b; }
button { border: 0; background: #0d5c63; color: #fff; font-weight: 600; }
[role] { padding: 12px 16px; border-radius: 8px; background: #d9f2e3; }
[role="alert"] { background: #fde3df; }
`,
};
