export * from "./tour-planner-drawer";
