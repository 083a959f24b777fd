import { setPlatform } from "#/platform";
import { createBrowserPlatform } from ".";
import { forgetCarets, keepMarks } from "./selection";

// Imported for its effect and before the rest of the app, some of which reads the window's size while it loads.
const broker = document.getElementById("broker")?.textContent ?? "";
setPlatform(createBrowserPlatform(JSON.parse(broker)));
forgetCarets();
keepMarks();
