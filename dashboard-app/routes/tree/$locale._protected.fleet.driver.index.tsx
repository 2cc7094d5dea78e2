/*
 * Leads from the fleet driver's bare address to the assignments, keeping the locale.
 */
import { createFileRoute } from "@tanstack/react-router";
import { leadTo } from "../guards";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/")({
  beforeLoad: ({ params }) => leadTo(`/${params.locale}/fleet/driver/assignments`),
});
