export * from "./board-gate";
export * from "./platform-readiness-panel";
export * from "./readiness-gate";
