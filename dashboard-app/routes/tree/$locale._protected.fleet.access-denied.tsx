import { createFileRoute } from "@tanstack/react-router";
import { FleetAccessDeniedPage, FleetInvoiceAccessNotice } from "#app/session";
import { guardedBy, requireRefusal } from "../guards";

/** For members whose roles open nothing of what they asked for. */
export const Route = createFileRoute("/$locale/_protected/fleet/access-denied")({
  beforeLoad: guardedBy(requireRefusal),
  component: AccessDenied,
});

function AccessDenied() {
  const { locale } = Route.useParams();
  const { fleetAccess } = Route.useRouteContext();
  // Whoever may open something of the fleet is refused nothing but its invoices; all else leads to his own pages.
  return fleetAccess.isUnsupportedFleetUser ? <FleetAccessDeniedPage locale={locale} /> : <FleetInvoiceAccessNotice />;
}
