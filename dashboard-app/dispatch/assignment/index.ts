export * from "./components/assign-driver-drawer";
export * from "./data/use-assign-order";

export * from "./data/use-dispatch-assign-order";

export * from "./data/use-undo-assignment";
export * from "./rules/assign-failures";
export * from "./rules/assign-vehicles";
export * from "./rules/assignment-requests";
export * from "./rules/rank-assign-candidates";
