import "#/platform/browser/install";
import "#/app/kit/look/base.css";
import { createRoot } from "react-dom/client";
import { App } from "#/app/App";
import { AppView } from "#/app/view/AppView";

const app = new App();
void app.start();
createRoot(document.getElementById("root") as HTMLElement).render(<AppView app={app} />);
