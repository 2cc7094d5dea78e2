/*
 * Shows the agent gallery; the dev branch refuses it in production.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AgentGalleryPage } from "#app/agent/development";

export const Route = createFileRoute("/$locale/dev/ai")({ component: AgentGalleryPage });
