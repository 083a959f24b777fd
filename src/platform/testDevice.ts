import { setPlatform } from ".";
import { createNodePlatform } from "./node";

// Every test file starts with a device of its own; a test that needs another one sets it.
setPlatform(createNodePlatform());
