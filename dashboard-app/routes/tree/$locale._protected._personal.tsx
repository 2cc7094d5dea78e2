import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireWorkspaceType } from "../guards";

export const Route = createFileRoute("/$locale/_protected/_personal")({
  beforeLoad: guardedBy(async (input) => ({ workspace: await requireWorkspaceType(input, "personal") })),
});
