/**
 * Mail and phone addresses go to the page's own location, web ones to a new window; others reject.
 */
export async function openUrl(address: string): Promise<void> {
  const { protocol, href } = new URL(address);
  if (protocol === "mailto:" || protocol === "tel:") location.assign(href);
  else if (protocol === "http:" || protocol === "https:") window.open(href, "_blank", "noopener,noreferrer");
  else throw new Error(`Not an address for the outside: ${protocol}`);
}
