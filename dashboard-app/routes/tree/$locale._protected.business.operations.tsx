/*
 * Shows the facility operations behind their guard and hands them the punctuality report as a
 * component that loads late.
 */
import { createFileRoute } from "@tanstack/react-router";
import { lazy } from "react";
import { FacilityOperationsPage } from "#app/dispatch/facilities/pages";
import { useIdlePreload } from "#app/runtime";
import { guardedBy, requireFacilityOperations } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business/operations")({
  beforeLoad: guardedBy(requireFacilityOperations),
  component: OperationsPage,
});

/**
 * Preloading and lazy share this import; a module is loaded once, so the later call reuses what
 * the earlier one fetched.
 */
const loadReport = () => import("#app/analytics/punctuality");
const Punctuality = lazy(async () => ({ default: (await loadReport()).FacilityPunctualityReport }));

function OperationsPage() {
  useIdlePreload(loadReport);
  return <FacilityOperationsPage Punctuality={Punctuality} />;
}
