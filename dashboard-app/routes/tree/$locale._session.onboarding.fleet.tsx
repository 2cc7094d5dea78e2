import { createFileRoute } from "@tanstack/react-router";
import { guardedBy, guardFleetOnboarding } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_session/onboarding/fleet")({
  beforeLoad: guardedBy(guardFleetOnboarding),
  component: UnbuiltPage,
});
