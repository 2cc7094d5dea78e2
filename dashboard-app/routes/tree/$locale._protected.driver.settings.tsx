/*
 * Opens the shared settings page for the driver workspace, at the section that settingsSearch
 * reads from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SettingsPage } from "#app/settings/page";
import { settingsSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/driver/settings")({ component: DriverSettings });

function DriverSettings() {
  return <SettingsPage workspace="driver" section={useSearchValues(settingsSearch).section} />;
}
