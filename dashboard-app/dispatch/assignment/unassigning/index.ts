export * from "../data/use-dispatch-unassign-order";
