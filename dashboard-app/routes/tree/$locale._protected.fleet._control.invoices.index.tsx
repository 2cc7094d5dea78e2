import { createFileRoute } from "@tanstack/react-router";

/** The list alone. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices/")({ component: () => null });
