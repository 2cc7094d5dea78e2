import { clone, create, equals } from "@bufbuild/protobuf";
import { type OrderCrmContext as CustomerRecords, firstContact, type OrderStop } from "#app/order-creation";
import {
  arrivalNoticeChoice,
  arrivalNoticeValue,
  dropoffIndexOf,
  stopShipmentNumbers,
  waypointIdAt,
} from "#app/orders";
import { defaultPodPolicy, podPolicyFromMessage } from "#app/transport-documents/proof-policy";
import type { ContactInfo } from "#sdk/gen/common/v1/types_pb";
import {
  type ArrivalNoticeSetting,
  type Order,
  type OrderCrmContext,
  OrderCrmContextSchema,
  OrderSchema,
  OrderStopCrmContextSchema,
  type ShipmentDetails,
  ShipmentDetailsSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { type ProofOfDeliveryPolicy, ProofOfDeliveryPolicySchema } from "#sdk/gen/vehicles/v1/vehicles_pb";

export type ContactTexts = { name: string; phone: string; email: string };

export type WaypointDetailsValue = {
  waypointIndex: number;
  contact: ContactTexts;
  details: string;
  placeName: string;
  googlePlaceId: string;
  arrivalNotice: ArrivalNoticeSetting;
};

/** What a fleet can change of its own order without a new route or price. */
export type OrderEditValues = {
  notes: string;
  internalReference: string;
  contact: ContactTexts;
  bookerContact: ContactTexts;
  /** One for each stop, the pickup first. */
  waypointDetails: WaypointDetailsValue[];
  shipmentDetails: ShipmentDetails | undefined;
  vehicleTypeId: string;
  proofOfDeliveryPolicy: ProofOfDeliveryPolicy | undefined;
  crmContext: OrderCrmContext;
  /** The tour in the customer's own system, with the shipment numbers of each stop. */
  externalTms: { system: string; tourNumber: string; shipmentNumbers: string[][] };
};

const contactTexts = (contact: ContactInfo | undefined): ContactTexts => ({
  name: contact?.name ?? "",
  phone: contact?.phone ?? "",
  email: contact?.email ?? "",
});

export function orderEditValues(message: Partial<Order>): OrderEditValues {
  const { $typeName: _, $unknown: _unknown, ...fields } = message;
  const order = create(OrderSchema, fields);
  const indexes = Array.from({ length: dropoffIndexOf(order) + 1 }, (_entry, index) => index);
  const { externalTmsReference: tms, shipmentDetails, crmContext, proofOfDelivery } = order;
  return {
    notes: order.notes,
    internalReference: order.internalReference,
    contact: contactTexts(order.contact),
    bookerContact: contactTexts(order.bookerContact),
    waypointDetails: indexes.map((waypointIndex) => {
      const known = order.waypointDetails.find((entry) => entry.waypointIndex === waypointIndex);
      return {
        waypointIndex,
        contact: contactTexts(known?.contact),
        details: known?.details ?? "",
        placeName: known?.placeName ?? "",
        googlePlaceId: known?.googlePlaceId ?? "",
        arrivalNotice: known?.arrivalNotice ?? 0,
      };
    }),
    shipmentDetails: shipmentDetails && clone(ShipmentDetailsSchema, shipmentDetails),
    vehicleTypeId: order.vehicleTypeId,
    proofOfDeliveryPolicy: proofOfDelivery?.policy && clone(ProofOfDeliveryPolicySchema, proofOfDelivery.policy),
    crmContext: crmContext ? clone(OrderCrmContextSchema, crmContext) : create(OrderCrmContextSchema),
    externalTms: {
      system: tms?.system ?? "",
      tourNumber: tms?.tourNumber ?? "",
      shipmentNumbers: indexes.map((waypointIndex) =>
        stopShipmentNumbers(tms, { waypointId: waypointIdAt(order, waypointIndex), waypointIndex }),
      ),
    },
  };
}

const isSameText = (one: string, other: string) => one.trim() === other.trim();

const isSameContact = (one: ContactTexts, other: ContactTexts) =>
  isSameText(one.name, other.name) && isSameText(one.phone, other.phone) && isSameText(one.email, other.email);

// The same place under another id of the map is no change.
const isSameStop = (one: WaypointDetailsValue, other: WaypointDetailsValue | undefined) =>
  other !== undefined &&
  isSameText(one.details, other.details) &&
  isSameText(one.placeName, other.placeName) &&
  isSameContact(one.contact, other.contact) &&
  arrivalNoticeChoice(one.arrivalNotice) === arrivalNoticeChoice(other.arrivalNotice);

function isSameMessage(one: ShipmentDetails | undefined, other: ShipmentDetails | undefined): boolean {
  return equals(ShipmentDetailsSchema, one ?? create(ShipmentDetailsSchema), other ?? create(ShipmentDetailsSchema));
}

const customerOf = ({ crmAccountId, crmAccountDisplayName, crmContactId, contactSnapshot }: OrderCrmContext) =>
  JSON.stringify([crmAccountId, crmAccountDisplayName, crmContactId, contactTexts(contactSnapshot)]);

/** The records at the stops, without stops that name none. */
const stopRecordsOf = ({ stopContexts }: OrderCrmContext) =>
  JSON.stringify(
    stopContexts
      .map((stop) => [
        stop.crmAccountId,
        stop.crmAccountDisplayName,
        stop.crmContactId,
        ...Object.values(contactTexts(stop.contactSnapshot)),
        stop.crmPlaceId,
        stop.crmPlaceLabel,
        stop.crmAddressId,
        stop.waypointIndex,
      ])
      .filter((record) => record.slice(0, -1).some(Boolean))
      .sort((a, b) => Number(a.at(-1)) - Number(b.at(-1))),
  );

type Comparison = (values: OrderEditValues, known: OrderEditValues) => boolean;

/** Whether a field is still as the order has it, by the path that names it in an update. */
const comparisons = {
  notes: (values, known) => isSameText(values.notes, known.notes),
  internal_reference: (values, known) => isSameText(values.internalReference, known.internalReference),
  contact: (values, known) => isSameContact(values.contact, known.contact),
  booker_contact: (values, known) => isSameContact(values.bookerContact, known.bookerContact),
  waypoint_details: (values, known) =>
    values.waypointDetails.length === known.waypointDetails.length &&
    values.waypointDetails.every((stop, index) => isSameStop(stop, known.waypointDetails[index])),
  shipment_details: (values, known) => isSameMessage(values.shipmentDetails, known.shipmentDetails),
  vehicle_type_id: (values, known) => values.vehicleTypeId === known.vehicleTypeId,
  proof_of_delivery_policy: ({ proofOfDeliveryPolicy: policy }, { proofOfDeliveryPolicy: known }) =>
    !policy || (known !== undefined && equals(ProofOfDeliveryPolicySchema, policy, known)),
  crm_context: (values, known) => customerOf(values.crmContext) === customerOf(known.crmContext),
  "crm_context.stop_contexts": (values, known) => stopRecordsOf(values.crmContext) === stopRecordsOf(known.crmContext),
  external_tms_reference: (values, known) => JSON.stringify(values.externalTms) === JSON.stringify(known.externalTms),
} satisfies Record<string, Comparison>;

export type OrderEditPath = keyof typeof comparisons;

/** What an update has to name, in the order in which the platform lists it. */
export function orderEditChangedPaths(order: Partial<Order>, values: OrderEditValues): OrderEditPath[] {
  const known = orderEditValues(order);
  return (Object.keys(comparisons) as OrderEditPath[]).filter((path) => !comparisons[path](values, known));
}

/** Values that were sent, with what the platform itself has put in: the ids of new goods, the name of the customer's system. */
export function withPlatformIds(values: OrderEditValues, stored: Order): OrderEditValues {
  const { shipmentDetails, externalTms } = values;
  const lines = shipmentDetails?.lines.map((line, index) => ({
    ...line,
    lineId: line.lineId || (stored.shipmentDetails?.lines[index]?.lineId ?? ""),
  }));
  return {
    ...values,
    ...(shipmentDetails && lines && { shipmentDetails: { ...shipmentDetails, lines } }),
    externalTms: { ...externalTms, system: stored.externalTmsReference?.system ?? "" },
  };
}

const hasSameStops = (one: Order, other: Order): boolean => {
  const idsOf = ({ routeWaypoints }: Order) => routeWaypoints.map(({ waypointId }) => waypointId).join("|");
  return dropoffIndexOf(one) === dropoffIndexOf(other) && idsOf(one) === idsOf(other);
};

/** Carries what the user has changed over to a newer state of the order. The rest is as others have left it. */
export function rebaseOrderEditValues(base: Order, newer: Order, values: OrderEditValues): OrderEditValues {
  const changed = new Set(orderEditChangedPaths(base, values));
  const known = orderEditValues(newer);
  const keepsStops = hasSameStops(base, newer);
  const own = <Field extends keyof OrderEditValues>(field: Field, path: OrderEditPath): OrderEditValues[Field] =>
    changed.has(path) ? values[field] : known[field];
  const ofStops = (path: OrderEditPath) => keepsStops && changed.has(path);
  const customer = own("crmContext", "crm_context");
  const { stopContexts } = ofStops("crm_context.stop_contexts") ? values.crmContext : known.crmContext;
  return {
    notes: own("notes", "notes"),
    internalReference: own("internalReference", "internal_reference"),
    contact: own("contact", "contact"),
    bookerContact: own("bookerContact", "booker_contact"),
    waypointDetails: ofStops("waypoint_details") ? values.waypointDetails : known.waypointDetails,
    shipmentDetails: own("shipmentDetails", "shipment_details"),
    vehicleTypeId: own("vehicleTypeId", "vehicle_type_id"),
    proofOfDeliveryPolicy: own("proofOfDeliveryPolicy", "proof_of_delivery_policy"),
    crmContext: { ...customer, stopContexts },
    // The tour's number belongs to the order, the shipments to its stops.
    externalTms: {
      ...own("externalTms", "external_tms_reference"),
      ...(!keepsStops && { shipmentNumbers: known.externalTms.shipmentNumbers }),
    },
  };
}

/** What the driver has to bring back, as forms hold it; an order without rules of its own begins with the usual ones. */
export const podPolicyFormValues = ({
  proofOfDeliveryPolicy: policy,
}: Pick<OrderEditValues, "proofOfDeliveryPolicy">) => (policy ? podPolicyFromMessage(policy) : defaultPodPolicy());

/** The customer's records as forms hold them; nothing for a customer who is in no directory. */
export function crmContextRequest(context: OrderCrmContext): CustomerRecords | undefined {
  const { crmAccountId, crmAccountDisplayName, crmContactId, contactSnapshot: contact } = context;
  if (!crmAccountId && !crmContactId) return undefined;
  return {
    ...(crmAccountId && { crmAccountId }),
    ...(crmAccountDisplayName && { crmAccountDisplayName }),
    ...(crmContactId && { crmContactId }),
    ...(contact && {
      contactSnapshot: { name: contact.name, phone: contact.phone, ...(contact.email && { email: contact.email }) },
    }),
  };
}

/** Whoever is asked about an order is the first person at its stops, unless somebody else was named for it. */
export function contactFromStops(
  contact: ContactTexts,
  stops: readonly OrderStop[],
  knownStops: readonly OrderStop[],
): ContactTexts {
  const [known, next] = [knownStops, stops].map((of) => ({ email: "", ...firstContact(of) })) as [
    ContactTexts,
    ContactTexts,
  ];
  return isSameText(contact.name, known.name) && isSameText(contact.phone, known.phone) ? next : contact;
}

/** The details of the stops as the route editor holds them. What it does not know stays as the order has it. */
export function waypointDetailsFromStops(stops: readonly OrderStop[], order: Order): WaypointDetailsValue[] {
  const known = orderEditValues(order).waypointDetails;
  return stops.map(({ deliveryInfo, placeName = "", googlePlaceId }, waypointIndex) => ({
    waypointIndex,
    contact: {
      name: deliveryInfo?.name ?? "",
      phone: deliveryInfo?.phone ?? "",
      email: deliveryInfo?.email ?? known[waypointIndex]?.contact.email ?? "",
    },
    details: deliveryInfo?.details ?? "",
    placeName,
    googlePlaceId: googlePlaceId || known[waypointIndex]?.googlePlaceId || "",
    arrivalNotice: arrivalNoticeValue(deliveryInfo?.arrivalNotice, { explicitRule: true }),
  }));
}

export function crmContextFromStops(context: OrderCrmContext, stops: readonly OrderStop[]): OrderCrmContext {
  const stopContexts = stops.flatMap(({ crm }, waypointIndex) =>
    crm ? create(OrderStopCrmContextSchema, { ...crm, waypointIndex }) : [],
  );
  return { ...context, stopContexts };
}
