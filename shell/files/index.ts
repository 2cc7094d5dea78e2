export * from "./file-transfer-bridge";
