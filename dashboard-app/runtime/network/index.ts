export * from "./api-url";
export * from "./dashboard-json";
export * from "./fetch-network-error";
export * from "./host-fetch";
export * from "./host-stream";
export * from "./presigned-files";
export * from "./refusal-text";
export * from "./remote-picture";
