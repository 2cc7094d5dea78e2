/*
 * Opens the shared settings page for the "fleet-driver" workspace, at the section that
 * settingsSearch reads from the address.
 */
import { createFileRoute } from "@tanstack/react-router";
import { SettingsPage } from "#app/settings/page";
import { settingsSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/_protected/fleet/driver/settings")({ component: FleetDriverSettings });

function FleetDriverSettings() {
  return <SettingsPage workspace="fleet-driver" section={useSearchValues(settingsSearch).section} />;
}
