/*
 * Shows the platform's board with the fleet guide after it, here asked for in narrow windows too,
 * unlike on dispatch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { FleetPlatformWorkspace } from "#app/marketplace/board";
import { FleetGuideOnPage } from "../screens/fleet-guide";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/platform")({
  component: () => (
    <>
      <FleetPlatformWorkspace />
      <FleetGuideOnPage inNarrowWindows />
    </>
  ),
});
