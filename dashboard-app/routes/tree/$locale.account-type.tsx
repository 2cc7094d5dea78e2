import { createFileRoute } from "@tanstack/react-router";
import { AccountTypePage } from "#app/onboarding";

export const Route = createFileRoute("/$locale/account-type")({ component: AccountTypePage });
