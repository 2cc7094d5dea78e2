export * from "./desktop-gateway-socket";
export * from "./desktop-platform";
export * from "./web-platform";
