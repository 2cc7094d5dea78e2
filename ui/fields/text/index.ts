export { StandardInput, type StandardInputProps } from "#ui/foundation";
export * from "./floating-label-input";
export * from "./password-input";
export * from "./phone-field";
export * from "./standard-textarea";
