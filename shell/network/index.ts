export { sendWithServiceToken } from "./authorized-request";
export { createNetworkBridge, type NetworkBridgeOptions } from "./network-bridge";
export type { PortRequest } from "./port-request";
export { filterResponseHeaders } from "./response-headers";
export { pumpResponseStream } from "./response-stream";
export { type PortRequests, servePortRequests } from "./serve-port-requests";
