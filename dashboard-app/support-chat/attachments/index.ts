export * from "./attachment-error";
export * from "./attachment-queue";
export * from "./put-attachment";
export * from "./use-attachment-queue";
