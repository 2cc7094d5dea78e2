export * from "./call-of";
export type { Change } from "./deliver";
export * from "./gone";
export * from "./shows";
export * from "./use-change";
