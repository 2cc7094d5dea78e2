import { createFileRoute } from "@tanstack/react-router";
import { InterfacePartsPage } from "#app/transport-documents/development";

export const Route = createFileRoute("/$locale/dev/ui")({ component: InterfacePartsPage });
