/*
 * Opens the shared settings page for the fleet workspace, at the section that settingsSearch reads
 * from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SettingsPage } from "#app/settings/page";
import { settingsSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/_control/settings")({ component: FleetSettings });

function FleetSettings() {
  return <SettingsPage workspace="fleet" section={useSearchValues(settingsSearch).section} />;
}
