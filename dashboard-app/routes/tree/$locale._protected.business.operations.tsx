import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, requireFacilityOperations } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/business/operations")({
  beforeLoad: guardedBy(requireFacilityOperations),
  component: UnbuiltPage,
});
