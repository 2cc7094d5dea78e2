/*
 * Leads from the driver's bare address to the jobs, keeping the locale.
 */
import { createFileRoute } from "@tanstack/react-router";
import { leadTo } from "../guards";

export const Route = createFileRoute("/$locale/_protected/driver/")({
  beforeLoad: ({ params }) => leadTo(`/${params.locale}/driver/jobs`),
});
