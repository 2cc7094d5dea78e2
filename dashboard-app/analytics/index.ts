export * from "./components/numeric-column";
export * from "./components/page-token-pagination";
export * from "./components/punctuality-summary-card";
export * from "./data/download-csv";
export * from "./data/use-page-token-pagination";
export * from "./rules/punctuality-rates";
export * from "./rules/punctuality-series";
