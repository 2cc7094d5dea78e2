/*
 * Shows a signed-in business a notice with a button that links it to this fleet, and opens the
 * fleet in the carrier dashboard once that is done. On the fleet's own host it first asks which
 * fleets are already linked; an active link hides the notice and is reported to the hook that
 * leaves for the dashboard.
 */
import { useQuery } from "@tanstack/react-query";
import { linkFromBookingPage, myLinkedFleetsQueryOptions } from "#app/order-creation/fleet-links";
import { useActiveOrganization } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { useCarrierDashboard, useLeaveForCarrierDashboard } from "../data/use-carrier-dashboard";
import { BookingNotice } from "./booking-notice";

const FRESH_MS = 30_000;

export type BookingFleet = { slug: string; fleetName: string; fleetOrganizationId: string; tenantHost: boolean };

/** Offers a business that happens to be signed in to book this fleet from its own workspace. */
export function BusinessConnectBanner({ slug, fleetName, fleetOrganizationId, tenantHost }: BookingFleet) {
  const t = useTranslations("fleetBookingPage.businessBanner");
  const { data: organization } = useActiveOrganization();
  // Any other type of organization is treated as if nobody were signed in.
  const business = organization?.type === "business" ? organization : undefined;
  const dashboard = useCarrierDashboard(tenantHost);
  // Existing links are requested only on the fleet's own host, and only when there is a business
  // and a fleet id to compare.
  const isAsked = tenantHost && business !== undefined && fleetOrganizationId !== "";
  const {
    data: links,
    isLoading,
    refetch,
  } = useQuery({
    ...myLinkedFleetsQueryOptions(business?.id ?? ""),
    enabled: isAsked,
    staleTime: FRESH_MS,
    meta: { silent: true },
  });
  // Takes the list as an argument because it serves both the rendered data and a list fetched
  // later. A link that is not active does not count.
  const linkIn = (known: typeof links) =>
    known?.find((link) => link.fleetOrganizationId === fleetOrganizationId && link.status === "active");
  const isLinked = linkIn(links) !== undefined;
  useLeaveForCarrierDashboard(isLinked, tenantHost, fleetOrganizationId);
  const connect = useChange({
    send: () => linkFromBookingPage(slug),
    // Whether the link exists is read from a fresh fetch, since the list of this render dates from
    // before the request.
    ifUnanswered: async () => linkIn((await refetch()).data),
    onSuccess(link) {
      toast.success(t("linked", { fleet: fleetName }));
      dashboard.open(link.fleetOrganizationId);
    },
  });

  // A failed attempt removes the notice without a message of its own.
  if (!business || isLoading || isLinked || connect.isError) return null;
  return (
    <BookingNotice
      action={
        <Button
          variant="outline"
          size="chat"
          disabled={connect.isPending || connect.isSuccess}
          onClick={() => connect.mutate()}
        >
          {connect.isPending && <Spinner className="size-4" />}
          {t("connect")}
        </Button>
      }
    >
      {t("message", { org: business.name, fleet: fleetName })}
    </BookingNotice>
  );
}
