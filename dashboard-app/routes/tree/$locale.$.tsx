/*
 * Shows the 404 page for addresses below a language that no other route matches.
 */
import { createFileRoute } from "@tanstack/react-router";
import { LocaleNotFoundPage } from "../screens/not-found-screen";

export const Route = createFileRoute("/$locale/$")({ component: LocaleNotFoundPage });
