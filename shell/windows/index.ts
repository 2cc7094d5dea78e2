export * from "./main-window";
export * from "./placement";
export * from "./window-state";
