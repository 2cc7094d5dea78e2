/*
 * Puts the page of the driver's vehicles at its address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DriverVehiclesPage } from "#app/fleet/driver-vehicles";

export const Route = createFileRoute("/$locale/_protected/driver/vehicles")({ component: DriverVehiclesPage });
