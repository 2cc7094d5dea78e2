export { DispatchWorkspaceSkeleton } from "./components/dispatch-error-boundary";
export type { DriverDetailDrawer } from "./components/dispatch-overlay-host";
export type { FleetScheduler } from "./components/dispatch-scheduler-gate";
export * from "./pages/dispatch-workspace";
export * from "./rules/dispatch-views";
