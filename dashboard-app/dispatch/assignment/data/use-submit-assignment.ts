/*
 * Turns the dispatcher's choice into the one request that fits it and reduces the outcome to true
 * or false. `submit` checks the order and the driver first, then `send` builds the request with
 * the rules in `assignment-requests` and awaits the matching change. The internal call serves
 * partners, outside drivers and members on internal orders; the marketplace call serves members on
 * the others. After a success, only the outside driver and the internal member get a toast that
 * offers to undo.
 */
import { isAssignableDriverState, resolveDriverPresence } from "#app/fleet/driver-presence";
import type { FleetDriver } from "#app/fleet/drivers";
import { formatOrderReference } from "#app/orders";
import {
  buildCarrierOfferPayload,
  type CarrierRef,
  carrierOfferRequest,
  isCarrierOfferAvailable,
} from "#app/orders/carriers";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  assignmentCall,
  buildAutoAssignRequest,
  type ExternalDriver,
  externalAssignment,
  externalDriverInvite,
  memberAssignment,
  resolveDispatchOrganizationId,
  toCents,
} from "../rules/assignment-requests";
import { useAssignInternalOrder, useAssignMarketplaceOrder } from "./use-assign-order";
import { useDispatchAssignOrder } from "./use-dispatch-assign-order";
import { useUndoAssignment } from "./use-undo-assignment";

/** Who is to drive, as the dispatcher has chosen. */
export type AssignChoice =
  | { kind: "best" }
  | { kind: "member"; driver: FleetDriver; vehicleId: string; price?: number | "" }
  | { kind: "external"; driver: ExternalDriver; price?: number | ""; sendsLink: boolean }
  | { kind: "partner"; carrier: CarrierRef; price?: number | "" };

/** Gives an order away. Resolves with whether that has worked; the user has been told why not. */
export function useSubmitAssignment(organizationId: string) {
  const t = useTranslations("fleetDispatch.toast");
  const tBoard = useTranslations("dispatchBoard");
  const locale = useLocale();
  const internal = useAssignInternalOrder();
  const marketplace = useAssignMarketplaceOrder();
  const best = useDispatchAssignOrder();
  const offerUndo = useUndoAssignment();

  // The default name comes from the answer, since with "best" the driver is known only once the
  // platform has chosen. An answer without an order or a snapshot gives an empty name.
  function tellWho(order: Order, after: Order | undefined, name = after?.assignment?.snapshotName ?? ""): void {
    toast.success(tBoard("moved", { reference: formatOrderReference(order.id), name }));
  }

  async function send(order: Order, choice: AssignChoice): Promise<unknown> {
    const { id } = order;
    // Never empty here, because `submit` turns a blank etag away before it calls `send`.
    const etag = order.etag.trim();
    const call = assignmentCall(order, organizationId);
    switch (choice.kind) {
      case "best":
        return best
          .mutateAsync(buildAutoAssignRequest(order, resolveDispatchOrganizationId(order, organizationId)))
          .then((answer) => tellWho(order, answer.order));
      case "partner": {
        const { carrier, price = "" } = choice;
        // An empty price and a price of 0 both come to 0 cents, which `|| null` turns into no
        // price at all; 12.5 becomes 1250.
        const carrierOffer = carrierOfferRequest({
          organizationId: carrier.organizationId,
          priceCents: toCents(price) || null,
        });
        await internal.mutateAsync({ id, etag, carrierOffer });
        return toast.success(t("carrierOfferSent", { name: carrier.name }));
      }
      case "external": {
        const { driver, price, sendsLink } = choice;
        const assignment = externalAssignment(order, driver, { organizationId, locale, price });
        // Stays undefined when no link is wanted, so the assignment goes out without an invite.
        const proofOfDeliveryUploadInvite = sendsLink ? externalDriverInvite(order, driver, locale) : undefined;
        const answer = await internal.mutateAsync({
          id,
          etag,
          assignment,
          forceReassign: true,
          proofOfDeliveryUploadInvite,
        });
        // The name is trimmed because the driver is passed on as typed, while `externalAssignment`
        // trims only what it puts in the request.
        return offerUndo(order, answer.order, driver.name.trim());
      }
      case "member": {
        const { driver, vehicleId, price } = choice;
        const dispatchId = resolveDispatchOrganizationId(order, organizationId);
        // The price is left out on purpose of this shared part: the internal call adds it, and the
        // marketplace request then says nothing about a price. For `memberAssignment` that differs
        // from "", which takes an agreed price back to 0.
        const member = { driver, organizationId: dispatchId, vehicleId };
        if (call === "internal") {
          const assignment = memberAssignment(order, { ...member, price });
          const answer = await internal.mutateAsync({ id, etag, assignment, forceReassign: true });
          return offerUndo(order, answer.order, driver.name);
        }
        await marketplace.mutateAsync({
          id,
          ...buildCarrierOfferPayload(order),
          assignment: memberAssignment(order, member),
          forceReassign: true,
          privateOrder: call === "private",
        });
        // The answer is not used here, so the name has to come from the chosen driver.
        return tellWho(order, undefined, driver.name);
      }
    }
  }

  async function submit(order: Order, choice: AssignChoice): Promise<boolean> {
    if (!isCarrierOfferAvailable(order)) return false;
    // Only a member has a presence to check; it is worked out anew at the moment of sending, as
    // the list may have been drawn earlier.
    if (choice.kind === "member" && !isAssignableDriverState(resolveDriverPresence(choice.driver))) {
      toast.error(t("assignError"));
      return false;
    }
    // Without the version that the screen shows, a newer state could be overwritten.
    if (!order.etag.trim()) {
      toast.error(t("staleOrder"));
      return false;
    }
    try {
      // The await keeps a rejection inside this try; a bare return of the promise would let it
      // past the catch.
      await send(order, choice);
      return true;
    } catch {
      return false;
    }
  }

  // A choice goes through just one of these three changes, so the form is busy while any of them
  // is.
  return { submit, isPending: internal.isPending || marketplace.isPending || best.isPending };
}
