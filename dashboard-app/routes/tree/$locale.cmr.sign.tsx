/*
 * Puts the consignment signing screen at its path, outside the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SigningRoute } from "#app/transport-documents/consignment/public";

export const Route = createFileRoute("/$locale/cmr/sign")({ component: SigningRoute });
