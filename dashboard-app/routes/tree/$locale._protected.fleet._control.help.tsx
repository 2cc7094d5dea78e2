/*
 * Shows the support home page with the fleet as its context.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SupportHomePage } from "#app/support-chat/help/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/help")({
  component: () => <SupportHomePage context="fleet" />,
});
