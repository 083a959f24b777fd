import "#/platform/browser/install";
import "#/app/kit/base.css";
import { createRoot } from "react-dom/client";

const root = createRoot(document.getElementById("root") as HTMLElement);
const [loadApp] = Object.values(import.meta.glob<{ App: () => React.ReactNode }>("./app/App.tsx"));
loadApp?.().then(({ App }) => root.render(<App />));
