import { createFileRoute } from "@tanstack/react-router";
import { DriverWalletWorkspace } from "#app/billing/driver-wallet";

export const Route = createFileRoute("/$locale/_protected/driver/wallet")({ component: DriverWalletWorkspace });
