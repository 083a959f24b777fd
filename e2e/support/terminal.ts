import { mkdirSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { Browser, Locator, Page } from "playwright-core";
import { en } from "#/i18n/en";
import type { Routes } from "#/platform/resources";
import { type Broker, type BrokerOptions, FIRST_LOGINS, startBroker } from "../../broker";
import { readAppFiles } from "../../host/files";
import { type Host, startHost } from "../../host/server";
import { readBrokerFile } from "../../host/settings";
import { addKeyboard } from "./keyboard";

const RESOURCES = fileURLToPath(new URL("../../broker/resources.json", import.meta.url));
const SHOTS = fileURLToPath(new URL("../shots/", import.meta.url));

export interface TerminalOptions {
  width?: number;
  height?: number;
  /** The device's language, as in "ru-RU". */
  language?: string;
  /** How high an on-screen keyboard stands while one types; left out, there is none. */
  keyboard?: number;
  /** The prices stand still unless `walk` is true. */
  broker?: BrokerOptions;
  /** Sites beside the broker's, served by the test. */
  routes?: Routes;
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
    public page: Page,
    readonly address: string,
    readonly broker: Broker,
    /** Ends the device host under the open page; what it gives starts it again. */
    readonly stopHost: () => Promise<() => Promise<void>>,
    readonly close: () => Promise<void>,
  ) {}

  static async open(
    browser: Browser,
    appDirectory: string,
    options: TerminalOptions = {},
  ): Promise<Terminal> {
    const { width = 360, height = 740, language = "en-US" } = options;
    const broker = await startBroker({ walk: false, ...options.broker });
    const addresses = {
      def_addr_list_demo: `${broker.host}:${broker.port}`,
      def_addr_list_real: `${broker.host}:${broker.realPort}`,
    };
    const file = readBrokerFile(RESOURCES);
    const routes = { ...options.routes, "*.example": `http://${broker.host}:${broker.webPort}` };
    const hostOptions = {
      files: readAppFiles(appDirectory),
      broker: { ...file, ...addresses, web: file.web && { ...file.web, routes } },
    };
    let host: Host = await startHost({ ...hostOptions, port: 0 });
    const { address } = host;
    const stopHost = async () => {
      await host.close();
      return async () => {
        host = await startHost({ ...hostOptions, port: Number(new URL(address).port) });
      };
    };
    const context = await browser.newContext({
      viewport: { width, height },
      locale: language,
      hasTouch: true,
      isMobile: true,
      deviceScaleFactor: 2,
    });
    if (options.keyboard) await addKeyboard(context, options.keyboard);
    const page = await context.newPage();
    page.setDefaultTimeout(10_000);
    await page.goto(address);
    return new Terminal(page, address, broker, stopHost, async () => {
      await context.close();
      await host.close();
      await broker.close();
    });
  }

  /** The phone takes the page away without a word to it, and the user opens the terminal again. */
  async loseThePage(): Promise<void> {
    const lost = this.page;
    const session = await lost.context().newCDPSession(lost);
    const gone = lost.waitForEvent("crash");
    session.send("Page.crash").catch(() => {});
    await gone;
    await lost.close();
    this.page = await lost.context().newPage();
    this.page.setDefaultTimeout(10_000);
    await this.page.goto(this.address);
  }

  /** The control with exactly this name, whatever kind it is; what lies beneath a dialog is out of reach. */
  control(name: string | RegExp): Locator {
    const [first, ...others] = CONTROLS.map((role) => this.page.getByRole(role, { name, exact: true }));
    return others.reduce((all, one) => all.or(one), first).and(this.page.locator(":not([inert] *)"));
  }

  async tap(name: string | RegExp): Promise<void> {
    await this.touch(this.control(name));
  }

  /** As a person does, who sees a thing before the finger comes. */
  async touch(thing: Locator, position?: { x: number; y: number }): Promise<void> {
    await thing.scrollIntoViewIfNeeded();
    await thing.evaluate(async (element) => {
      let look = "";
      let since = 0;
      do {
        const { x, y, width } = element.getBoundingClientRect();
        const isDead = element.matches(":disabled, [aria-disabled=true]");
        if (look !== `${x} ${y} ${width} ${isDead}`) since = performance.now();
        look = `${x} ${y} ${width} ${isDead}`;
        await new Promise(requestAnimationFrame);
      } while (performance.now() - since < 450);
    });
    await thing.tap({ position });
  }

  /** The broker's demo account, or another, from the first screen to its quotes. */
  async logIn(
    { login, password }: { login: string; password: string } = FIRST_LOGINS.demo,
    server: "Demo" | "Live" = "Demo",
    texts = en,
  ): Promise<void> {
    await this.tap(texts.IDS_CONNECT);
    await this.type(`${texts.IDS_LOGIN_FIELD}*`, login);
    await this.type(texts.IDS_PASSWORD_FIELD, password);
    await this.tap(`${texts.IDS_SERVER_TYPE}*`);
    await this.tap(server === "Demo" ? texts.IDS_DEMO : texts.IDS_REAL);
    await this.tap(texts.IDS_AUTOSAVE_FIELD);
    await this.tap(texts.IDS_ADD);
    await this.tap(texts.IDS_CONNECT);
    await this.control(texts.IDS_PORTFOLIO).waitFor();
  }

  /** Fills the field with that label. */
  async type(label: string, text: string): Promise<void> {
    await this.page.getByLabel(label, { exact: true }).fill(text);
  }

  async sees(text: string | RegExp): Promise<void> {
    await this.page.getByText(text).first().waitFor();
  }

  /** A picture in e2e/shots/. */
  async shot(name: string): Promise<void> {
    mkdirSync(SHOTS, { recursive: true });
    await this.page.screenshot({ path: `${SHOTS}${name}.png` });
  }
}
