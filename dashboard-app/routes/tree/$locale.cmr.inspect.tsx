/*
 * Puts the consignment inspection screen at its path, outside the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { InspectionRoute } from "#app/transport-documents/consignment/public";

export const Route = createFileRoute("/$locale/cmr/inspect")({ component: InspectionRoute });
