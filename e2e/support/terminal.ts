import { mkdirSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { Browser, Locator, Page } from "playwright-core";
import { readAppFiles } from "../../host/files";
import { startHost } from "../../host/server";

const SHOTS = fileURLToPath(new URL("../shots/", import.meta.url));

export interface TerminalOptions {
  width?: number;
  height?: number;
  /** The device's language, as in "ru-RU". */
  language?: string;
}

/** What a finger can tap and a screen reader names. */
const CONTROLS = [
  "button",
  "link",
  "tab",
  "menuitem",
  "menuitemradio",
  "option",
  "checkbox",
  "radio",
  "switch",
] as const;

/** The app in a page of its own, as its user has it, with a host and a broker that nobody else uses. */
export class Terminal {
  private constructor(
    readonly page: Page,
    readonly address: string,
    readonly close: () => Promise<void>,
  ) {}

  static async open(
    browser: Browser,
    appDirectory: string,
    options: TerminalOptions = {},
  ): Promise<Terminal> {
    const { width = 360, height = 740, language = "en-US" } = options;
    const broker = {
      package_id: "quilo.test",
      company_name: "Test",
      product_name: "Quilo",
      company_site_link: "https://broker.example",
      company_support_mail: "help@broker.example",
      copyright: "",
      def_addr_list_real: "127.0.0.1:1",
      def_addr_list_demo: "127.0.0.1:1",
      bal_currency_list_demo: "1;USD;10000",
      new_acc_types_demo: "1",
    };
    const host = await startHost({ files: readAppFiles(appDirectory), broker, port: 0 });
    const context = await browser.newContext({
      viewport: { width, height },
      locale: language,
      hasTouch: true,
      isMobile: true,
      deviceScaleFactor: 2,
    });
    const page = await context.newPage();
    page.setDefaultTimeout(10_000);
    await page.goto(host.address);
    return new Terminal(page, host.address, async () => {
      await context.close();
      await host.close();
    });
  }

  /** The control with exactly this name, whatever kind it is. */
  control(name: string): Locator {
    const [first, ...others] = CONTROLS.map((role) => this.page.getByRole(role, { name, exact: true }));
    return others.reduce((all, one) => all.or(one), first);
  }

  async tap(name: string): Promise<void> {
    await this.control(name).tap();
  }

  /** Fills the field with that label. */
  async type(label: string, text: string): Promise<void> {
    await this.page.getByLabel(label, { exact: true }).fill(text);
  }

  async sees(text: string): Promise<void> {
    await this.page.getByText(text).first().waitFor();
  }

  /** A picture in e2e/shots/. */
  async shot(name: string): Promise<void> {
    mkdirSync(SHOTS, { recursive: true });
    await this.page.screenshot({ path: `${SHOTS}${name}.png` });
  }
}
