import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireFleetMembership } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet")({
  beforeLoad: guardedBy(requireFleetMembership),
});
