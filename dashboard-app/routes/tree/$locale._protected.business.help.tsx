/*
 * Shows the support home page with the business as its context.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SupportHomePage } from "#app/support-chat/help/pages";

export const Route = createFileRoute("/$locale/_protected/business/help")({
  component: () => <SupportHomePage context="business" />,
});
