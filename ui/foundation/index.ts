export * from "./badge";
export * from "./button";
export * from "./cn";
export * from "./input";
export * from "./label";
export * from "./standard-input";
export * from "./textarea";
