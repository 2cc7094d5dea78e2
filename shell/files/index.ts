export { validatePresignedUrl } from "./presigned-url";
export * from "./file-transfer-bridge";
