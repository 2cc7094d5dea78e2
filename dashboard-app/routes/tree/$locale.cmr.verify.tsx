/*
 * Puts the consignment verification screen at its path, outside the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { VerificationRoute } from "#app/transport-documents/consignment/public";

export const Route = createFileRoute("/$locale/cmr/verify")({ component: VerificationRoute });
