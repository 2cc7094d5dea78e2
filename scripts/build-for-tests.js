import { buildApplication } from "./build.js";

/** Before any test in the real window: the application as its sources say. */
export default () => buildApplication("chromium");
