export * from "./earnings-calculator-return";
export * from "./platform-links";
export * from "./public-origins";
export * from "./support-contact";
