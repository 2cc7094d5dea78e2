/*
 * Puts the account selection page at its path below the session branch.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AccountSelectPage } from "#app/onboarding";

export const Route = createFileRoute("/$locale/_session/account-select")({ component: AccountSelectPage });
