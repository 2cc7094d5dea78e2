export { setMapFrameOrigin } from "./frame-origin";
export * from "./map-center";
export { STOP_COLOR } from "./map-colors";
