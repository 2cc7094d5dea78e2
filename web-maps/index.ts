export * from "./map-center";
