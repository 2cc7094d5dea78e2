import { createFileRoute } from "@tanstack/react-router";
import { getDashboardRuntimeConfig } from "#app/runtime";
import { guardedBy, requireSwitchedOn } from "../guards";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/ai/{-$threadId}")({
  beforeLoad: guardedBy(requireSwitchedOn(() => getDashboardRuntimeConfig().trovelaAiPageEnabled)),
  component: UnbuiltPage,
});
