import { createFileRoute } from "@tanstack/react-router";
import { FacilityOperationsPage } from "#app/dispatch/facilities/pages";
import { guardedBy, requireFacilityOperations } from "../guards";

export const Route = createFileRoute("/$locale/_protected/business/operations")({
  beforeLoad: guardedBy(requireFacilityOperations),
  component: FacilityOperationsPage,
});
