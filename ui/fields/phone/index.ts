export type { PhoneInputProps } from "./phone-input";
export * from "./phone-input-lazy";
