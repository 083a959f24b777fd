/*
 * Sets up the browser side, then starts the app and draws it into the page's root element. Imports
 * run in order, so the install comes before the app's modules.
 */
import "#/platform/browser/install";
import "#/app/kit/look/base.css";
import { createRoot } from "react-dom/client";
import { App } from "#/app/App";
import { Page } from "#/app/kit/layout/Page";
import { AppView } from "#/app/view/AppView";
import { Guarded } from "#/app/view/Guarded";

const app = new App();
// Not awaited, so the first drawing does not wait for the start to finish.
void app.start();
createRoot(document.getElementById("root") as HTMLElement).render(
  <Guarded frame={(content) => <Page shown>{content}</Page>}>
    <AppView app={app} />
  </Guarded>,
);
