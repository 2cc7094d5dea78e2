/*
 * Puts the delivery document screen at its path, outside the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DeliveryDocumentRoute } from "#app/transport-documents/consignment/public";

export const Route = createFileRoute("/$locale/verify")({ component: DeliveryDocumentRoute });
