export { default as FleetOperationsContent } from "./pages/fleet-operations-content";
