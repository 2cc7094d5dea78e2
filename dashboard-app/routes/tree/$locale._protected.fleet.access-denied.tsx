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
  // Of all that the control centre has, only the invoices ask for more than its own roles.
  return fleetAccess.canAccessControlCenter ? <FleetInvoiceAccessNotice /> : <FleetAccessDeniedPage locale={locale} />;
}
