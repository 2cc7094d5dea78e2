import { createFileRoute } from "@tanstack/react-router";
import { BenchPage } from "#ui/bench";

export const Route = createFileRoute("/$locale/dev/ui")({ component: BenchPage });
