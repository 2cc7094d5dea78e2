export * from "./setup-parts";
export * from "./step-button";
