/*
 * Opens the shared settings page for the business workspace, at the section that settingsSearch
 * reads from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SettingsPage } from "#app/settings/page";
import { settingsSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/business/settings")({ component: BusinessSettings });

function BusinessSettings() {
  return <SettingsPage workspace="business" section={useSearchValues(settingsSearch).section} />;
}
