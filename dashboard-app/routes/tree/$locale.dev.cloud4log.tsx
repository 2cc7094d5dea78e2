/*
 * Shows the Cloud4Log fixtures; the dev branch refuses them in production.
 */
import { createFileRoute } from "@tanstack/react-router";
import { Cloud4LogFixturesPage } from "#app/routes/development";

export const Route = createFileRoute("/$locale/dev/cloud4log")({ component: Cloud4LogFixturesPage });
