export * from "./map-center";
export { STOP_COLOR } from "./map-colors";
