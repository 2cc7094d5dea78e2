export function FleetVehiclesManager() {
  return null;
}
