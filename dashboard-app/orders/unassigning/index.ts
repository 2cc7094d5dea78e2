export * from "./use-dispatch-unassign-order";
