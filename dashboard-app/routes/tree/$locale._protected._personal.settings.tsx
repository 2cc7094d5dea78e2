/*
 * Opens the shared settings page for the personal workspace, at the section that settingsSearch
 * reads from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SettingsPage } from "#app/settings/page";
import { settingsSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/_personal/settings")({ component: PersonalSettings });

function PersonalSettings() {
  return <SettingsPage workspace="personal" section={useSearchValues(settingsSearch).section} />;
}
