import { createFileRoute } from "@tanstack/react-router";
import { buildAccountSelectPath } from "#app/runtime";
import { guardedBy, leadTo } from "../guards";

/** Whoever has not decided yet what to set up chooses it beside the workspaces. */
export const Route = createFileRoute("/$locale/_session/onboarding/")({
  beforeLoad: guardedBy(async ({ locale }) => leadTo(buildAccountSelectPath({ locale }))),
});
