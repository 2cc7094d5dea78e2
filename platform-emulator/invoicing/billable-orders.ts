import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type CrmAccount,
  CrmAccountSchema,
  CrmAccountType,
  CrmRecordSource,
  CrmRecordStatus,
  CrmRelationshipType,
} from "#sdk/gen/crm/v1/crm_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import {
  type FleetInvoice,
  type FleetInvoiceCustomer,
  FleetInvoiceCustomerSchema,
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceLine,
  FleetInvoiceLineSchema,
  FleetInvoiceState,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { computeInvoiceTotals } from "#sdk/invoicing";
import type { Backend } from "../backend";
import { TOWNS } from "../maps/towns";
import { isWithPartner } from "../orders/order-access";
import { moneyOf, TAX_BPS } from "../orders/order-money";
import { orderPlaces } from "../orders/order-route";
import { paidOnPage } from "../payments/open-payments";
import { dateText } from "../seed/days";
import type { Store } from "../store/store";
import { billingDataOf, issuerOf } from "./document-issuer";

/** When the last stop was done, whatever happens to the order later. */
function doneAt(store: Store, { id, updatedAt }: Order): Date | undefined {
  const stops = store.routeProgress.get(id)?.waypoints ?? [];
  const end = stops.findLast(({ completedAt }) => completedAt)?.completedAt ?? updatedAt;
  return end && timestampDate(end);
}

export function serviceDay(store: Store, order: Order): string {
  const end = doneAt(store, order);
  return end ? dateText(end, 0) : "";
}

const isCarriedFor = (order: Order, organizationId: string) =>
  isWithPartner(order) && order.carrierEngagement?.carrierOrganizationId === organizationId;

/**
 * The orders that are done and stand on no invoice, newest first: the fleet's own, and those that it drove for another fleet.
 * The marketplace bills its own. What was credited can be billed again.
 */
export function billableOrders(store: Store, organizationId: string): Order[] {
  const billed = new Set(
    store.fleetInvoices
      .list(organizationId)
      .filter(({ state }) => state !== FleetInvoiceState.CREDITED)
      .flatMap(({ orderIds }) => orderIds),
  );
  return store.orders
    .list()
    .filter((order) => order.organizationId === organizationId || isCarriedFor(order, organizationId))
    .filter(({ status, origin }) => status === OrderStatus.COMPLETED && origin !== OrderOrigin.MARKETPLACE)
    .filter(({ id }) => !billed.has(id))
    .sort((one, other) => Number(doneAt(store, other) ?? 0) - Number(doneAt(store, one) ?? 0));
}

export function customerOfAccount({ id, displayName, billingMetadata: billing }: CrmAccount): FleetInvoiceCustomer {
  return create(FleetInvoiceCustomerSchema, {
    crmAccountId: id,
    legalName: billing.legal_name || displayName,
    address: {
      line1: billing.address_line1,
      line2: billing.address_line2,
      postalCode: billing.postal_code,
      city: billing.city,
      countryCode: billing.country_code || "DE",
    },
    vatId: billing.vat_id,
    email: billing.billing_email,
    buyerReference: billing.buyer_reference,
    format: billing.invoice_format === "xrechnung" ? EInvoiceFormat.XRECHNUNG : EInvoiceFormat.ZUGFERD,
  });
}

/** Whom an order is billed to: the customer in the fleet's directory, or the fleet that had it driven. */
export function billedTo(backend: Backend, organizationId: string, order: Order): CrmAccount | undefined {
  const { store } = backend;
  if (order.organizationId === organizationId) return store.crmAccounts.get(order.crmContext?.crmAccountId ?? "");
  const known = store.crmAccounts
    .list(organizationId)
    .find(({ externalRefs }) => externalRefs.customer_organization_id === order.organizationId);
  if (known) return known;
  const company = issuerOf(backend, order.organizationId);
  return create(CrmAccountSchema, {
    id: `company-${order.organizationId}`,
    organizationId,
    displayName: company.legalName,
    type: CrmAccountType.COMPANY,
    roles: [CrmRelationshipType.BUSINESS_CUSTOMER],
    billingMetadata: billingDataOf(company),
    externalRefs: { customer_organization_id: order.organizationId },
    status: CrmRecordStatus.ACTIVE,
    source: CrmRecordSource.SUBCONTRACTOR_ASSIGNMENT,
    etag: "1",
    createdAt: timestampFromDate(backend.clock.now()),
  });
}

/** Net, as fleets agree their prices. A partner gets what was agreed with it, whatever the customer pays. */
const priceOf = (order: Order, organizationId: string): bigint =>
  (order.organizationId === organizationId ? order.fareTotal : order.carrierEngagement?.agreedPrice)?.amountCents ?? 0n;

/** The line that an order becomes. */
const lineOf = (store: Store, order: Order, organizationId: string) =>
  create(FleetInvoiceLineSchema, {
    description: `Transport ${townsOf(order)}, ${serviceDay(store, order).split("-").reverse().join(".")}`,
    quantity: "1",
    unitNetCents: priceOf(order, organizationId),
    taxRateBps: Number(TAX_BPS),
    vatCategoryCode: "S",
  });

/** What an order costs on an invoice of its own. */
export const billedCents = (store: Store, order: Order, organizationId: string): bigint =>
  computeInvoiceTotals([lineOf(store, order, organizationId)]).gross;

type Line = Pick<FleetInvoiceLine, "description" | "unitNetCents">;

const isSameLine = (one: Line, other: Line) =>
  one.description === other.description && one.unitNetCents === other.unitNetCents;

/** How surely a line of a draft is the one that an order has become, the surest first. Both may have been rewritten. */
const IS_LINE_OF: ((line: Line, own: Line) => boolean)[] = [
  isSameLine,
  (line, own) => line.description === own.description,
  (line, own) => line.unitNetCents === own.unitNetCents,
  () => true,
];

/** The orders that lines bill, and the lines that bill none. */
function matchOrders(store: Store, organizationId: string, orderIds: readonly string[], lines: readonly Line[]) {
  const free = [...lines];
  const billed = new Set<string>();
  for (const isLineOf of IS_LINE_OF) {
    for (const order of orderIds.flatMap((id) => store.orders.get(id) ?? [])) {
      const own = lineOf(store, order, organizationId);
      const index = billed.has(order.id) ? -1 : free.findIndex((line) => isLineOf(line, own));
      if (index < 0) continue;
      free.splice(index, 1);
      billed.add(order.id);
    }
  }
  return { billed, free };
}

/** Those of an invoice's orders that a draft still bills after its lines have changed. The others can be billed again. */
export function ordersOnLines(
  store: Store,
  organizationId: string,
  { orderIds, draft }: Pick<FleetInvoice, "orderIds" | "draft">,
  lines: readonly Line[],
): string[] {
  const candidates = [...lines];
  // A line that billed no order before doesn't take the place of one that was removed.
  for (const line of matchOrders(store, organizationId, orderIds, draft?.lines ?? []).free) {
    const index = candidates.findLastIndex((one) => isSameLine(one, line));
    if (index >= 0) candidates.splice(index, 1);
  }
  const { billed } = matchOrders(store, organizationId, orderIds, candidates);
  return orderIds.filter((id) => billed.has(id));
}

/** What a customer has paid for an order, on the fleet's booking page or to the driver. */
function paidCents(store: Store, order: Order): bigint {
  if (order.payment?.status === PaymentStatus.SUCCEEDED) return paidOnPage(store, order);
  return order.cashCollection?.outcome ? moneyOf(order).cash : 0n;
}

/** What was paid for the fleet's own orders on an invoice before it is issued. */
export function prepaidCents(store: Store, organizationId: string, invoice: FleetInvoice): bigint {
  const paid = invoice.orderIds
    .flatMap((id) => store.orders.get(id) ?? [])
    .filter((order) => order.organizationId === organizationId)
    .map((order) => paidCents(store, order))
    .filter((cents) => cents > 0n);
  const cents = paid.reduce((sum, one) => sum + one, 0n);
  // The invoice rounds its tax once, payments round it for each order.
  const isAll = paid.length > 0 && invoice.grossTotalCents - cents < BigInt(paid.length);
  return isAll ? invoice.grossTotalCents : cents;
}

/** An invoice with a line for each order, in the order in which they were driven. */
export function draftOfOrders(
  store: Store,
  account: CrmAccount,
  orders: readonly Order[],
  { issueDay, termDays }: { issueDay: string; termDays: number },
): FleetInvoiceDraft {
  const dayOf = (order: Order) => serviceDay(store, order);
  const sorted = [...orders].sort((one, other) => dayOf(one).localeCompare(dayOf(other)));
  const days = sorted.map(dayOf);
  return create(FleetInvoiceDraftSchema, {
    customer: customerOfAccount(account),
    lines: sorted.map((order) => lineOf(store, order, account.organizationId)),
    servicePeriodStart: days[0],
    servicePeriodEnd: days.at(-1),
    dueDate: addDays(issueDay, termDays),
    currency: "EUR",
    // Only a single order has one number.
    purchaseOrderReference: sorted.length === 1 ? sorted[0]?.internalReference : "",
  });
}

function townsOf(order: Order): string {
  const towns = orderPlaces(order).map(({ address }) => {
    const name = /\d{5}\s+([^,]+)/.exec(address)?.[1]?.trim() ?? address;
    // Whoever ordered in English reads "Cologne"; on the invoice it is called as in its country.
    return TOWNS.find(({ englishName }) => englishName === name)?.name ?? name;
  });
  const [from, to] = [towns[0], towns.at(-1)];
  return from === to ? `in ${from}` : `${from} – ${to}`;
}

/** The day so many days later. */
function addDays(day: string, days: number): string {
  const date = new Date(`${day}T00:00:00Z`);
  date.setUTCDate(date.getUTCDate() + days);
  return date.toISOString().slice(0, 10);
}
