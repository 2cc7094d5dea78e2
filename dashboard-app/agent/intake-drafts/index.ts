export * from "./rules/apply-intake-draft-edits";
export * from "./rules/intake-draft-issues";
export * from "./rules/intake-draft-to-order-form";
export * from "./rules/intake-draft-windows";
export * from "./rules/intake-route";
