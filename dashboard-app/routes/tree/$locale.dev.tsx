import { createFileRoute, notFound } from "@tanstack/react-router";
import { getDashboardRuntimeConfig } from "#app/runtime";

/** Screens in fixed states, for those who build them. */
export const Route = createFileRoute("/$locale/dev")({
  beforeLoad() {
    if (getDashboardRuntimeConfig().mode === "production") throw notFound();
  },
});
