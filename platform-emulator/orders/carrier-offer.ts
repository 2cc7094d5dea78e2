/*
 * Starts an offer to another carrier: sets its deadline, then tells the carrier's dispatchers and
 * sends the transport order. The given offer is changed in place.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { type CarrierEngagement, CarrierEngagementState, type Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { dispatchersOf, notifyAboutOrder } from "../notifications/order-notices";
import { sendTransportOrder } from "./transport-order-mail";

const OFFER_MS = 4 * 3_600_000;
const SHORTEST_OFFER_MS = 30 * 60_000;

/** Asks another carrier to drive an order. He answers within four hours and before the pickup, but always has half an hour. */
export function askCarrier(backend: Backend, draft: Order, offer: CarrierEngagement): void {
  const nowMs = backend.clock.now().getTime();
  // An order without a pickup time gets the full four hours.
  const pickupInMs = draft.scheduledTime ? Date.parse(draft.scheduledTime) - nowMs : OFFER_MS;
  // A pickup in six hours gives four hours to answer, one in two hours gives two, and one in ten
  // minutes or already past gives thirty minutes.
  const endMs = nowMs + Math.max(SHORTEST_OFFER_MS, Math.min(OFFER_MS, pickupInMs));
  offer.state = CarrierEngagementState.OFFERED;
  offer.offeredAt = timestampFromDate(new Date(nowMs));
  offer.expiresAt = timestampFromDate(new Date(endMs));
  for (const { userId } of dispatchersOf(backend.accounts, offer.carrierOrganizationId)) {
    notifyAboutOrder(backend, userId, "order.carrier_offered", draft, offer.contractorName);
  }
  // Last, so that the draft already carries the state and deadline if the offer is its own
  // engagement, as in offerToCarrier.
  sendTransportOrder(backend, draft);
}
