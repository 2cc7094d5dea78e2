import { Code, ConnectError } from "@connectrpc/connect";
import { byReason, refusedFor } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

const refusalReasons = {
  ORDER_ALREADY_CANCELLED: "already_cancelled",
  ORDER_ALREADY_COMPLETED: "already_completed",
  ORDER_IN_TRANSIT: "in_transit",
  ORDER_NOT_FLEET_INTERNAL: "not_fleet_internal",
  ORDER_ROUTE_LOCKED_BY_TOUR: "route_locked_by_tour",
  ORDER_STATUS_TRANSITION: "status_changed",
  FLEET_VEHICLE_BOOKING_CONFLICT: "vehicle_booking_conflict",
  SPECIAL_TRANSPORT_NOT_SUBCONTRACTABLE: "special_transport_not_subcontractable",
  MARKETPLACE_CLAIM_UNAVAILABLE: "marketplace_claim_unavailable",
  MARKETPLACE_CLAIM_NOT_HELD: "marketplace_claim_not_held",
  VEHICLE_TYPE_NOT_OFFERED: "vehicle_type_not_offered",
  SHIPMENT_VEHICLE_FIT: "shipment_vehicle_fit",
  ORDER_PRICE_INVALID: "price_invalid",
  ORDER_INVOICED: "invoiced",
  ORDER_CASH_COLLECTED: "cash_collected",
  FLEET_QUOTE_REQUIRED: "fleet_quote_invalid",
  FLEET_QUOTE_REJECTED: "fleet_quote_invalid",
  FLEET_QUOTE_NOT_FOUND: "fleet_quote_invalid",
  FLEET_QUOTE_ALREADY_USED: "fleet_quote_invalid",
  FLEET_BILLING_NOT_READY: "billing_not_ready",
  TMS_COMMITMENT_REQUIRED: "commitment_required",
  TMS_VOLUME_CEILING_REACHED: "volume_ceiling_reached",
  IDEMPOTENCY_KEY_REUSED: "idempotency_key_reused",
  EXTERNAL_TMS_TOUR_EXISTS: "external_tms_tour_exists",
  PRIORITY_FEE_MUST_INCREASE: "priority_fee_must_increase",
  PRIORITY_FEE_UNAVAILABLE: "priority_fee_unavailable",
  PRIORITY_FEE_PAYMENT_PENDING: "priority_fee_payment_pending",
  PRIORITY_FEE_CARD_PAYMENTS_PAUSED: "priority_fee_card_payments_paused",
  INTAKE_CHANGE_ORDER_MOVED: "intake_change_order_moved",
  INTAKE_CHANGE_NOT_APPLICABLE: "intake_change_not_applicable",
} as const satisfies Partial<Record<RefusalReason, string>>;

export type OrderRefusalReason = (typeof refusalReasons)[keyof typeof refusalReasons];

/** Why the platform refused to do something with an order, as far as a screen has an answer to it. */
export const orderRefusalReason = (error: unknown): OrderRefusalReason | undefined => byReason(error, refusalReasons);

/** Whether the same order would be refused again: something in it has to change first. */
export function isRefusalForInput(error: unknown): boolean {
  if (!(error instanceof ConnectError)) return false;
  const reason = orderRefusalReason(error);
  if (reason === "idempotency_key_reused") return false;
  return error.code === Code.InvalidArgument || reason === "shipment_vehicle_fit";
}

const namedOrderId = (error: unknown, reason: RefusalReason): string | undefined =>
  refusedFor(error, reason)?.metadata.order_id?.trim() || undefined;

/** The order that already stands for the same tour of the customer's system. */
export const externalTmsExistingOrderId = (error: unknown): string | undefined =>
  namedOrderId(error, "EXTERNAL_TMS_TOUR_EXISTS");

/** The order that was created under the key with which another one was just refused. */
export const orderOfAttempt = (error: unknown): string | undefined => namedOrderId(error, "IDEMPOTENCY_KEY_REUSED");
