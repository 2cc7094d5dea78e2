import { createFileRoute, notFound } from "@tanstack/react-router";
import { UnbuiltPage } from "../screens/unbuilt-page";

/** A fleet's booking card, for other web sites. */
export const Route = createFileRoute("/embed")({
  beforeLoad({ context }) {
    if (context.hostContext.kind !== "fleetPortal") throw notFound();
  },
  component: UnbuiltPage,
});
