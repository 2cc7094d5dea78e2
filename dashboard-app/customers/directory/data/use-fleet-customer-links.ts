/*
 * Reads the whole list of customer links and changes single links in it. A successful change
 * patches the cached list, or invalidates the link queries while a read is under way; a failed one
 * always invalidates them. The checks for an unanswered change read the full list afresh and look
 * there for the wanted result.
 */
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
  const queryKey = fleetCustomerLinksQueryKey(organizationId);
  const refresh = () => queryClient.invalidateQueries({ queryKey: FLEET_CUSTOMER_LINKS_KEY });
  /** Shows what has become of one link, without reading thousands anew. */
  function follow(id: string, link?: FleetCustomerLinkView) {
    // What is on its way may not know of it yet.
    if (queryClient.isFetching({ queryKey }) > 0) return refresh();
    // Without a link, the id is dropped. With one, the Map keeps the position of an id it knows
    // and appends a new one: holding a and b, a changed a stays first, while c comes last. A list
    // that was never read stays undefined, so one link cannot pass for the whole list.
    queryClient.setQueryData<FleetCustomerLinkView[]>(queryKey, (held) => {
      if (!link) return held?.filter((other) => other.id !== id);
      return held && [...new Map([...held, link].map((each) => [each.id, each])).values()];
    });
  }
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => listEveryCustomerLink(signal),
    enabled: organizationId !== "",
    meta: { silent: true },
  });
  function onError() {
    toast.error(t("actionFailed"));
    return refresh();
  }
  const revoke = useChange({
    send: ({ id }: FleetCustomerLinkView) => revokeCustomerInvite(id),
    // A link that is still listed gives undefined instead of false, just as the lookup for a
    // status change does when nothing matches.
    ifUnanswered: async (revoked) => (await listEveryCustomerLink()).every(({ id }) => id !== revoked.id) || undefined,
    movesList: ({ id }) => id,
    onSuccess(_, { id }) {
      toast.success(t("revoked"));
      return follow(id);
    },
    onError,
  });
  const setStatus = useChange({
    send: ({ id, status }: Pick<FleetCustomerLinkView, "id"> & { status: "active" | "blocked" }) =>
      setCustomerLinkStatus(id, status),
    ifUnanswered: async (wanted) =>
      (await listEveryCustomerLink()).find(({ id, status }) => id === wanted.id && status === wanted.status),
    onSuccess(link) {
      toast.success(link.status === "blocked" ? t("blocked") : t("unblocked"));
      return follow(link.id, link);
    },
    onError,
  });
  return {
    links: useOrNone(query, []),
    // A new invitation takes the same path and is appended.
    showInvited: (link: FleetCustomerLinkView) => follow(link.id, link),
    revoke,
    setStatus,
  };
}
