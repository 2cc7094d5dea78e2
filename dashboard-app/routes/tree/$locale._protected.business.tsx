import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireBusinessMembership } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business")({
  beforeLoad: guardedBy(requireBusinessMembership),
});
