/*
 * Shows the shared order page; the dev branch refuses it in production.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SharedOrderPage } from "#app/support-chat/widget/development";

export const Route = createFileRoute("/$locale/dev/shared-order")({ component: SharedOrderPage });
