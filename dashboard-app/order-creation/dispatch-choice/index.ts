export * from "./dispatch-choice-picker";
export * from "./use-dispatch-choice";
