/*
 * Puts the page for access to the platform at its address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { PlatformAccessPage } from "#app/marketplace/access/pages";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/platform-access")({
  component: PlatformAccessPage,
});
