import { useQuery, useQueryClient } from "@tanstack/react-query";
import {
  FLEET_CUSTOMER_LINKS_KEY,
  type FleetCustomerLinkView,
  fleetCustomerLinksQueryKey,
  listCustomerLinks,
  revokeCustomerInvite,
  setCustomerLinkStatus,
} from "#app/order-creation/fleet-links";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const PAGE_SIZE = 100;

export async function listEveryCustomerLink(signal?: AbortSignal): Promise<FleetCustomerLinkView[]> {
  const links: FleetCustomerLinkView[] = [];
  for (;;) {
    const page = await listCustomerLinks({ limit: PAGE_SIZE, offset: links.length }, signal);
    links.push(...page.links);
    if (page.links.length === 0 || links.length >= page.total) return links;
  }
}

/** The customers that book the fleet themselves, or are invited to, and what can be done about them. */
export function useFleetCustomerLinks(organizationId: string) {
  const t = useTranslations("fleetCustomers.toast");
  const queryClient = useQueryClient();
  const refresh = () => queryClient.invalidateQueries({ queryKey: FLEET_CUSTOMER_LINKS_KEY });
  const { data } = useQuery({
    queryKey: fleetCustomerLinksQueryKey(organizationId),
    queryFn: ({ signal }) => listEveryCustomerLink(signal),
    enabled: organizationId !== "",
  });
  const writing = { onError: () => toast.error(t("actionFailed")), onSettled: refresh };
  const revoke = useChange({
    send: ({ id }: FleetCustomerLinkView) => revokeCustomerInvite(id),
    ifUnanswered: async (revoked) => (await listEveryCustomerLink()).every(({ id }) => id !== revoked.id) || undefined,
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
  /** While nobody has answered yet, no link is known and none can be counted. */
  return { links: data ?? [], isKnown: data !== undefined, refresh, revoke, setStatus };
}
