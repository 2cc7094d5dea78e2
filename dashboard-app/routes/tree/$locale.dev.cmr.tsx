/*
 * Shows the consignment fixtures; the dev branch refuses them in production.
 */
import { createFileRoute } from "@tanstack/react-router";
import { ConsignmentFixturesPage } from "#app/routes/development";

export const Route = createFileRoute("/$locale/dev/cmr")({ component: ConsignmentFixturesPage });
