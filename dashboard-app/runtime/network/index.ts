export * from "./fetch-network-error";
export * from "./host-fetch";
export * from "./host-stream";
export * from "./presigned-files";
