export * from "./choices";
export * from "./dates";
export * from "./files";
export * from "./numbers";
export * from "./phone";
export * from "./selection";
export * from "./text";
export * from "./unread";
