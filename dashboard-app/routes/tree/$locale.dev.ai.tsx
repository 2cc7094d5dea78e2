import { createFileRoute } from "@tanstack/react-router";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/dev/ai")({ component: UnbuiltPage });
