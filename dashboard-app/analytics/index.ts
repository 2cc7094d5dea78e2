export * from "./rules/punctuality-rates";
export * from "./rules/punctuality-series";
