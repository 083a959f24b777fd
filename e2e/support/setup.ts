import { chromium } from "playwright-core";
import type { TestProject } from "vitest/node";
import { LAUNCH_OPTIONS } from "./browser";
import { buildApp } from "./build";

declare module "vitest" {
  interface ProvidedContext {
    appDirectory: string;
    browserAddress: string;
  }
}

/** Once for a whole run: the app is built and the browser started. */
export default async function setup(project: TestProject) {
  const [app, browser] = await Promise.all([buildApp(), chromium.launchServer(LAUNCH_OPTIONS)]);
  project.provide("appDirectory", app.directory);
  project.provide("browserAddress", browser.wsEndpoint());
  return async () => {
    await browser.close();
    app.remove();
  };
}
