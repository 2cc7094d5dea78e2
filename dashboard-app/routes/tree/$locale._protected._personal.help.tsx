/*
 * Shows the page for unbuilt features at the personal help address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/_personal/help")({ component: UnbuiltPage });
