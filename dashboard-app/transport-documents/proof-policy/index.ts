export * from "./policy";
export * from "./proof-of-delivery-policy-editor";
export * from "./signed-delivery-note";
export * from "./stop-requirements";
