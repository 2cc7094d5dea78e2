/*
 * Checks access to the control center once for the whole branch, so the pages below need guards
 * just for their own conditions.
 */
import { createFileRoute, Outlet } from "@tanstack/react-router";
import { guardedBy, requireFleetControlCenter } from "../guards";
import { FleetIssuerEditors } from "../screens/issuer-editors";

/** The pages of those who run the fleet. */
export const Route = createFileRoute("/$locale/_protected/fleet/_control")({
  beforeLoad: guardedBy(requireFleetControlCenter),
  // The issuer editors stand around the outlet, within reach of each page.
  component: () => (
    <FleetIssuerEditors>
      <Outlet />
    </FleetIssuerEditors>
  ),
});
