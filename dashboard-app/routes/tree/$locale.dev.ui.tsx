/*
 * Shows the interface parts; the dev branch refuses them in production.
 */
import { createFileRoute } from "@tanstack/react-router";
import { InterfacePartsPage } from "#app/routes/development";

export const Route = createFileRoute("/$locale/dev/ui")({ component: InterfacePartsPage });
