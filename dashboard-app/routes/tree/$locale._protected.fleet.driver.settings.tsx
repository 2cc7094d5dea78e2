import { createFileRoute } from "@tanstack/react-router";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/settings")({ component: UnbuiltPage });
