/*
 * Builds the request that stores an edited order, and turns a failed update into a key for an
 * error text. The builder compares the form with the order, gives up when no path differs, and
 * otherwise fills one message whose mask holds just the changed paths. Texts are trimmed on the
 * way, and stops that say nothing are left out. The error half needs nothing from the builder: it
 * goes by the status code and the reasons in the failure.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { waypointIdAt } from "#app/orders";
import { errorReasons } from "#app/runtime";
import {
  ArrivalNoticeSetting,
  type Order,
  type UpdateOrderDetailsRequest,
  UpdateOrderDetailsRequestSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { type ContactTexts, type OrderEditValues, orderEditChangedPaths } from "./order-edit-values";

const trimmedContact = ({ name, phone, email }: ContactTexts) => ({
  name: name.trim(),
  phone: phone.trim(),
  email: email.trim(),
});

/** The request that stores what has changed, or nothing when that is nothing. The mask says which fields count. */
export function buildOrderDetailsUpdate(
  order: Order,
  values: OrderEditValues,
  requestId: string,
  partnerShortName = "",
): UpdateOrderDetailsRequest | undefined {
  const paths = orderEditChangedPaths(order, values);
  if (paths.length === 0) return undefined;
  const { shipmentDetails, proofOfDeliveryPolicy } = values;
  const idAt = (index: number) => waypointIdAt(order, index);
  // Unchanged fields are filled in too, since the mask tells them apart. Stop contexts and the
  // tour are filled in only when their own path is listed.
  return create(UpdateOrderDetailsRequestSchema, {
    id: order.id,
    etag: order.etag,
    requestId,
    updateMask: { paths },
    notes: values.notes.trim(),
    internalReference: values.internalReference.trim(),
    contact: trimmedContact(values.contact),
    bookerContact: trimmedContact(values.bookerContact),
    waypointDetails: values.waypointDetails
      .map(({ waypointIndex, contact, arrivalNotice, ...texts }) => ({
        waypointId: idAt(waypointIndex),
        waypointIndex,
        contact: trimmedContact(contact),
        details: texts.details.trim(),
        placeName: texts.placeName.trim(),
        googlePlaceId: texts.googlePlaceId.trim(),
        arrivalNotice,
      }))
      .filter(saysAnything),
    ...(shipmentDetails && { shipmentDetails }),
    vehicleTypeId: values.vehicleTypeId,
    ...(proofOfDeliveryPolicy && { proofOfDeliveryPolicy }),
    crmContext: {
      ...values.crmContext,
      stopContexts: paths.includes("crm_context.stop_contexts")
        ? values.crmContext.stopContexts.map((stop) => ({ ...stop, waypointId: idAt(stop.waypointIndex) }))
        : [],
    },
    ...(paths.includes("external_tms_reference") && {
      externalTmsReference: externalTmsInput(order, values.externalTms, partnerShortName),
    }),
  });
}

type StopDetails = NonNullable<MessageInitShape<typeof UpdateOrderDetailsRequestSchema>["waypointDetails"]>[number];

/**
 * Sees texts that are already trimmed, so a stop with nothing but blanks is dropped. A notice
 * setting other than UNSPECIFIED is enough to keep a stop without texts.
 */
const saysAnything = ({ contact, details, placeName, googlePlaceId, arrivalNotice }: StopDetails): boolean =>
  [contact?.name, contact?.phone, contact?.email, details, placeName, googlePlaceId].some(Boolean) ||
  arrivalNotice !== ArrivalNoticeSetting.UNSPECIFIED;

/** Without a tour number the reference goes away. */
function externalTmsInput(order: Order, tms: OrderEditValues["externalTms"], partnerShortName: string) {
  const tourNumber = tms.tourNumber.trim();
  if (!tourNumber) return {};
  // The position in the list is the waypoint index, with the pickup at 0. [[], [" S1 ", ""], []]
  // gives a single entry, for index 1 with ["S1"].
  const stops = tms.shipmentNumbers.flatMap((numbers, index) => {
    const shipmentNumbers = numbers.map((number) => number.trim()).filter(Boolean);
    return shipmentNumbers.length > 0
      ? [{ waypointId: waypointIdAt(order, index), waypointIndex: index, shipmentNumbers }]
      : [];
  });
  return { system: partnerShortName.trim() || tms.system.trim(), tourNumber, stops };
}

/**
 * The first row that fits any reason wins, so the order of rows ranks the codes. GOODS_ALLOCATION
 * has no end anchor and covers every reason that begins with it.
 */
const codesByReason = [
  [/^INTERNAL_ORDER_CARGO_LOCKED$/, "cargoLocked"],
  [/^GOODS_ALLOCATION/, "goodsPlan"],
  [/^SHIPMENT_VEHICLE_FIT$/, "vehicleFit"],
  [/^EXTERNAL_TMS_TOUR_EXISTS$/, "tourExists"],
] as const;

export type OrderEditErrorCode = (typeof codesByReason)[number][1] | "stale" | "notEditable" | "generic";

/** Why an order was not changed, as a key of `orderEdit.errors`. */
export function orderEditErrorCode(error: unknown): OrderEditErrorCode {
  if (!error) return "generic";
  const refusal = ConnectError.from(error);
  // Comes before the reasons, so an aborted update is stale whatever reason it carries.
  if (refusal.code === Code.Aborted) return "stale";
  const reasons = errorReasons(error).map(({ reason }) => reason);
  const known = codesByReason.find(([pattern]) => reasons.some((reason) => pattern.test(reason)));
  return known?.[1] ?? (refusal.code === Code.FailedPrecondition ? "notEditable" : "generic");
}
