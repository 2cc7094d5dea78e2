export * from "./file-transfer-bridge";
export { validatePresignedUrl } from "./presigned-url";
