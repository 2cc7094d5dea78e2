export * from "./components/attachment-drop-zone";
export * from "./components/document-preview";
export * from "./data/document-export";
export * from "./data/upload-attachments";
export * from "./data/use-order-document-export";
export * from "./document-download";
export * from "./rules/attachment-selection";
export * from "./rules/order-attachments";
