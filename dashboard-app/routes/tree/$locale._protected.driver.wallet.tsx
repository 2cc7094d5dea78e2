/*
 * Puts the driver's wallet at its address, within the driver layout.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DriverWalletWorkspace } from "#app/driver-workspace/wallet";

export const Route = createFileRoute("/$locale/_protected/driver/wallet")({ component: DriverWalletWorkspace });
