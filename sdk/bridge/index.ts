export * from "./channels";
export * from "./desktop-bridge";
export * from "./port-streams";
export * from "./session";
