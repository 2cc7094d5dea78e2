import { createFileRoute } from "@tanstack/react-router";
import { FleetPlatformWorkspace } from "#app/marketplace/board";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/platform")({
  component: FleetPlatformWorkspace,
});
