export * from "./benchmark";
export * from "./open-dashboard";
export * from "./open-in-browser";
export * from "./pages";
export * from "./picture-file";
