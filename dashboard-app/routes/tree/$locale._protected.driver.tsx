import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireWorkspaceType } from "../guards";

export const Route = createFileRoute("/$locale/_protected/driver")({
  beforeLoad: guardedBy(async (input) => ({ workspace: await requireWorkspaceType(input, "driver") })),
});
