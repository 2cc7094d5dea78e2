import { useQuery, useQueryClient } from "@tanstack/react-query";
import {
  FLEET_CUSTOMER_LINKS_KEY,
  type FleetCustomerLinkView,
  fleetCustomerLinksQueryKey,
  listCustomerLinks,
  revokeCustomerInvite,
  setCustomerLinkStatus,
} from "#app/order-creation/fleet-links";
import { pagesByOffset, wholeList } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useOrNone } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

export async function listEveryCustomerLink(signal?: AbortSignal): Promise<FleetCustomerLinkView[]> {
  const pages = pagesByOffset((page) => listCustomerLinks(page, signal));
  return (await wholeList("links", pages)).links;
}

/** The customers that book the fleet themselves, or are invited to, and what can be done about them. */
export function useFleetCustomerLinks(organizationId: string) {
  const t = useTranslations("fleetCustomers.toast");
  const queryClient = useQueryClient();
  const refresh = () => queryClient.invalidateQueries({ queryKey: FLEET_CUSTOMER_LINKS_KEY });
  const query = useQuery({
    queryKey: fleetCustomerLinksQueryKey(organizationId),
    queryFn: ({ signal }) => listEveryCustomerLink(signal),
    enabled: organizationId !== "",
    meta: { silent: true },
  });
  const writing = { onError: () => toast.error(t("actionFailed")), onSettled: refresh };
  const revoke = useChange({
    send: ({ id }: FleetCustomerLinkView) => revokeCustomerInvite(id),
    ifUnanswered: async (revoked) => (await listEveryCustomerLink()).every(({ id }) => id !== revoked.id) || undefined,
    movesList: true,
    onSuccess: () => toast.success(t("revoked")),
    ...writing,
  });
  const setStatus = useChange({
    send: ({ id, status }: Pick<FleetCustomerLinkView, "id"> & { status: "active" | "blocked" }) =>
      setCustomerLinkStatus(id, status),
    ifUnanswered: async (wanted) =>
      (await listEveryCustomerLink()).find(({ id, status }) => id === wanted.id && status === wanted.status),
    onSuccess: ({ status }) => toast.success(status === "blocked" ? t("blocked") : t("unblocked")),
    ...writing,
  });
  return { links: useOrNone(query, []), refresh, revoke, setStatus };
}
