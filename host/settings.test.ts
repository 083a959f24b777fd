import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { brokerResources } from "#/platform/resources";
import { readBrokerFile, readHost, readPort } from "./settings";

test("only this machine may be listened on", () => {
  for (const host of ["127.0.0.1", "::1", "localhost"]) expect(readHost(host)).toBe(host);
  for (const host of ["0.0.0.0", "::", "192.168.1.5", "127.0.0.1.example"]) {
    expect(() => readHost(host)).toThrow("HTTPS");
  }
  for (const port of ["x", "-1", "65536", "44.5", " "]) expect(() => readPort(port)).toThrow("PORT");
});

test("a broker's file is taken or its fault is named", async () => {
  const whole = JSON.parse(JSON.stringify(readBrokerFile("broker/resources.json")));
  const directory = mkdtempSync(join(tmpdir(), "quilo-"));
  const read = (text: string) => {
    writeFileSync(join(directory, "broker.json"), text);
    return readBrokerFile(join(directory, "broker.json"));
  };
  const changed = (change: object) => JSON.stringify({ ...whole, ...change });
  const domains = [{ site: "a.example", area: "my.a.example", chat: "chat.a.example" }];
  try {
    expect(() => readBrokerFile(join(directory, "none.json"))).toThrow("none.json");
    for (const [text, fault] of [
      ["{", "JSON"],
      ["null", "no JSON object"],
      [changed({ package_id: undefined }), "package_id"],
      [changed({ copyright: undefined }), "copyright"],
      [changed({ package_id: "../other" }), "package_id"],
      [changed({ company_name: { en: 5 } }), "company_name"],
      [changed({ def_addr_list_real: { ru: "10.0.0.1:443" } }), "def_addr_list_real"],
      [changed({ def_addr_list_real: "a:1,b:2" }), "def_addr_list_real"],
      [changed({ def_addr_list_demo: "a:1|b" }), "def_addr_list_demo"],
      [changed({ def_addr_list_demo: { en: "a:1", ru: "https://a" } }), "def_addr_list_demo"],
      [changed({ password_constants: [1, 2, 3] }), "password_constants"],
      [changed({ web: null }), "web must"],
      [changed({ web: { domains: [] } }), "web.domains"],
      [changed({ web: { domains: [{ ...domains[0], area: "https://my.a.example" }] } }), "web.domains"],
      [changed({ web: { domains, services: "pay.example" } }), "web.services"],
      [changed({ web: { domains, deep_links: [""] } }), "web.deep_links"],
      [changed({ web: { domains, routes: { "*.example": "http://192.168.1.1:80" } } }), "web.routes"],
      [changed({ web: { domains, routes: { "*": "http://127.0.0.1:4412" } } }), "web.routes"],
    ]) {
      expect(() => read(text)).toThrow(fault);
    }
    const lists = { def_addr_list_demo: "a:1 | b:2|", def_addr_list_real: "" };
    const names = { company_name: { en: "Harbour", ru: "Гавань" } };
    const resources = brokerResources(read(changed({ ...lists, ...names })));
    expect(await Promise.all(["ru", "fr"].map((tag) => resources.get("company_name", tag)))).toEqual([
      "Гавань",
      "Harbour",
    ]);
    await expect(resources.get("unknown", "en")).rejects.toThrow("unknown");
  } finally {
    rmSync(directory, { recursive: true });
  }
});
