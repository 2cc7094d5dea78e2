import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireFleetControlCenter } from "../guards";

/** The pages of those who run the fleet. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control")({
  beforeLoad: guardedBy(requireFleetControlCenter),
});
