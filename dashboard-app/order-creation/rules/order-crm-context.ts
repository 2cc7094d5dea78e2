import { create, isMessage } from "@bufbuild/protobuf";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { type OrderCrmContext as OrderCrmContextMessage, OrderCrmContextSchema } from "#sdk/gen/orders/v1/order_pb";
import type { ContactSnapshot, OrderStop, StopCrmContext, StopDeliveryInfo } from "./order-stop";
import { requestContact, requestCount, requestText } from "./request-texts";

/** The records of the customer directory behind an order and its stops. */
export type OrderCrmContext = {
  crmAccountId?: string;
  crmAccountDisplayName?: string;
  crmContactId?: string;
  contactSnapshot?: ContactSnapshot;
  stopContexts?: (StopCrmContext & { waypointIndex: number })[];
};

/** The records behind an order that is about to be sent: those of its customer, and those of its stops. */
export function buildOrderCrmContext(
  context: OrderCrmContext | undefined,
  stops: readonly Pick<OrderStop, "crm">[],
): OrderCrmContext | undefined {
  const { stopContexts: _, ...customer } = context ?? {};
  const stopContexts = stops.flatMap(({ crm }, waypointIndex) => (crm ? { ...crm, waypointIndex } : []));
  if (!customer.crmAccountId && !customer.crmContactId && stopContexts.length === 0) return undefined;
  return { ...customer, ...(stopContexts.length > 0 && { stopContexts }) };
}

/** The context as orders carry it, or nothing when no record is named. */
export function toOrderCrmContext(
  input: OrderCrmContext | OrderCrmContextMessage | undefined,
): OrderCrmContextMessage | undefined {
  if (!input || isMessage(input, OrderCrmContextSchema)) return input;
  const customer = toCustomer(input);
  const stopContexts = (input.stopContexts ?? [])
    .map((stop) => ({
      waypointIndex: requestCount(stop.waypointIndex),
      place: {
        crmPlaceId: requestText(stop.crmPlaceId),
        crmPlaceLabel: requestText(stop.crmPlaceLabel),
        crmAddressId: requestText(stop.crmAddressId),
      },
      customer: toCustomer(stop),
    }))
    .filter((stop) => namesAnything(stop.customer) || Object.values(stop.place).some(Boolean))
    .map((stop) => ({ waypointIndex: stop.waypointIndex, ...stop.customer, ...stop.place }));
  if (!namesAnything(customer) && stopContexts.length === 0) return undefined;
  return create(OrderCrmContextSchema, { ...customer, stopContexts });
}

const toCustomer = (context: Omit<OrderCrmContext, "stopContexts">) => ({
  crmAccountId: requestText(context.crmAccountId),
  crmAccountDisplayName: requestText(context.crmAccountDisplayName),
  crmContactId: requestText(context.crmContactId),
  contactSnapshot: context.contactSnapshot && requestContact(context.contactSnapshot),
});

function namesAnything({ contactSnapshot, ...records }: ReturnType<typeof toCustomer>): boolean {
  return [...Object.values(records), ...Object.values(contactSnapshot ?? {})].some(Boolean);
}

/** The records of whoever was picked from the directory, for an order or for one of its stops. */
export function crmContextOfParty(party: CrmOrderPrefill | undefined): Omit<OrderCrmContext, "stopContexts"> {
  if (!party) return {};
  const {
    accountId,
    accountDisplayName,
    contactId,
    contactName: name,
    contactPhone: phone,
    contactEmail: email,
  } = party;
  return {
    ...(accountId && { crmAccountId: accountId, crmAccountDisplayName: accountDisplayName }),
    ...(contactId && { crmContactId: contactId, contactSnapshot: { name, phone, ...(email && { email }) } }),
  };
}

/** The records of a stop with another customer, or with none. The place that it was taken from stays. */
export function withStopCustomer(
  { crmPlaceId, crmPlaceLabel, crmAddressId }: StopCrmContext,
  party: CrmOrderPrefill | undefined,
): StopCrmContext {
  return {
    ...(crmPlaceId && { crmPlaceId, crmPlaceLabel }),
    ...(crmAddressId && { crmAddressId }),
    ...crmContextOfParty(party),
  };
}

/** The records of a stop where only the person was picked. A customer who is known stays, whoever the person works for. */
export function withStopPerson(records: StopCrmContext, party: CrmOrderPrefill | undefined): StopCrmContext {
  if (!party) return records;
  if (!records.crmAccountId) return withStopCustomer(records, party);
  const { crmContactId: _, ...customer } = records;
  const isOfOther = party.accountId && party.accountId !== records.crmAccountId;
  return { ...customer, ...(party.contactId && !isOfOther && { crmContactId: party.contactId }) };
}

/** What a stop keeps of the directory, with its people as they were typed; nothing without any record. */
export function buildStopCrmContext(
  { contactSnapshot: _, ...records }: StopCrmContext,
  contact: Pick<StopDeliveryInfo, "name" | "phone" | "email">,
): StopCrmContext | undefined {
  if (!Object.values(records).some(Boolean)) return undefined;
  const [name, phone, email] = [contact.name.trim(), contact.phone.trim(), contact.email?.trim()];
  return { ...records, ...((name || phone || email) && { contactSnapshot: { name, phone, ...(email && { email }) } }) };
}
