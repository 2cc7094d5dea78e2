export * from "./components/attachment-drop-zone";
export * from "./data/upload-attachments";
export * from "./document-download";
export * from "./rules/attachment-selection";
export * from "./rules/order-attachments";
