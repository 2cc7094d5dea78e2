export { createGatewayProxy, type GatewayProxy, type GatewayProxyOptions } from "./gateway-proxy";
export { createGatewaySocketFactory } from "./gateway-window";
