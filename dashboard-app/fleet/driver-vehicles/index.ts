export { useDriverVehicles } from "./data/use-driver-vehicles";
export * from "./pages/driver-vehicles-page";
