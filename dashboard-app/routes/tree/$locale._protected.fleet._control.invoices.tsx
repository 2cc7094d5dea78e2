import { createFileRoute } from "@tanstack/react-router";

/** The list of invoices; the pages below open over it. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control/invoices")({});
