import { createFileRoute } from "@tanstack/react-router";
import { UnbuiltPage } from "../screens/unbuilt-page";

/** For members whose roles open nothing of what they asked for. */
export const Route = createFileRoute("/$locale/_protected/fleet/access-denied")({ component: UnbuiltPage });
