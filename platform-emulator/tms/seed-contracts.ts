/*
 * Fills the store with two demo contracts: a committed fleet with a run of monthly invoices and a
 * credit note, and a fleet in its free start. Dates are counted from the world's now, so the data
 * keeps its age whenever it is seeded. The committed contract is built first because the invoices
 * are priced from it, and the credit note follows the invoices because it reads the number of one
 * of them. Both kinds of document pass through one helper that adds tax and defaults before
 * storing.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrganizationDocumentIssuerProfileSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import {
  TmsCommitmentState,
  type TmsContract,
  TmsContractSchema,
  type TmsInvoice,
  TmsInvoiceSchema,
  TmsInvoiceStatus,
  TmsOverageChoice,
  TmsPaymentAttemptStatus,
  TmsPaymentMethodType,
  TmsProductScope,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsAudience, TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { withTax } from "../orders/order-money";
import { TMS_PRICE_LIST } from "../payments/tms-price-list";
import type { SeedWorld } from "../seed/order-builder";
import { monthlyInvoice, PRICES } from "./tms-costs";
import { addDays, monthStart } from "./tms-months";
import { monthlyUse } from "./tms-use";

const FLEET = "org-rheinland";
const NEW_FLEET = "org-lahn";
/** The contract began so many months ago. */
const MONTHS = 14;
/** What the fleet does without. */
const LEFT_OUT = "route_optimization";

const { PAID, OPEN, FAILED } = TmsInvoiceStatus;
const fleetModules = PRICES.modules.filter(({ audience }) => audience === TmsAudience.FLEET).map(({ id }) => id);

/** One fleet in its second year, with its invoices, and one that still tries everything for nothing. */
export function seedTmsContracts(world: SeedWorld): void {
  const { store, now } = world;
  const { ACTIVE, TRIAL } = TmsSubscriptionState;
  // With MONTHS at 14 the commitment ends 24 - 14 = 10 months ahead, in the second of two years.
  // At 24 or more the end would no longer lie ahead.
  const contract = create(TmsContractSchema, {
    organizationId: FLEET,
    state: TmsCommitmentState.COMMITTED,
    path: TmsProductScope.DISPOSITION,
    term: TmsBillingTerm.ANNUAL,
    committedAt: timestampFromDate(monthStart(now, -MONTHS)),
    commitmentEndsAt: timestampFromDate(monthStart(now, 24 - MONTHS)),
    priceListVersion: TMS_PRICE_LIST.version ?? 0n,
    modules: fleetModules
      .filter((id) => id !== LEFT_OUT)
      .map((moduleId) =>
        moduleId === "ai_agent"
          ? { moduleId, state: TRIAL, until: timestampFromDate(addDays(now, 9)) }
          : { moduleId, state: ACTIVE },
      ),
    volumeCeilingUnits: 500n,
    volumeCeilingOverage: TmsOverageChoice.CONTINUE,
    collectionMethod: TmsPaymentMethodType.SEPA_DEBIT,
    paymentMethod: {
      method: TmsPaymentMethodType.SEPA_DEBIT,
      active: true,
      last4: "2051",
      mandateReference: "TRV-2051-48113",
    },
  });
  store.tmsContracts.put(FLEET, contract, FLEET);
  // Runs from 14 down to 1, so the oldest invoice is stored first and the month still running gets
  // none.
  for (let months = MONTHS; months > 0; months--) seedInvoice(world, contract, months);
  seedCreditNote(world);
  seedFreeStart(world);
}

function seedInvoice({ store, now }: SeedWorld, contract: TmsContract, monthsAgo: number): void {
  const period: [Date, Date] = [monthStart(now, -monthsAgo), monthStart(now, 1 - monthsAgo)];
  const { orders, meters } = monthlyUse(store, contract, period);
  // Older months have no orders in the store; the fleet grew through them.
  const placed = orders || BigInt(170 - monthsAgo * 6 + ((monthsAgo * 17) % 23));
  // A count of 0n is falsy and gives way to the made-up one: 14 months ago that is 170 - 84 + 238
  // % 23 = 94 orders, one month ago 170 - 6 + 17 = 181.
  const invoice = monthlyInvoice(contract, period, { orders: placed, meters });
  const status = monthsAgo === 1 ? OPEN : monthsAgo === 2 ? FAILED : PAID;
  // The oldest invoice gets 4200 and each later one 37 more, up to 4681 for last month. The year
  // is that of the period's end, so a December invoice carries the next year.
  putInvoice(store, {
    id: `tms-invoice-${monthsAgo}`,
    number: `TRV-${period[1].getFullYear()}-${String(4200 + (MONTHS - monthsAgo) * 37)}`,
    status,
    netCents: invoice?.netTotalCents ?? 0n,
    periodStart: timestampFromDate(period[0]),
    periodEnd: timestampFromDate(period[1]),
    dueAt: timestampFromDate(addDays(period[1], 14)),
    ...(status === OPEN && { collectionAt: timestampFromDate(addDays(now, 5)) }),
    ...(status === FAILED && { lastPaymentStatus: TmsPaymentAttemptStatus.DECLINED }),
  });
}

function seedCreditNote({ store, now }: SeedWorld): void {
  // Needs the invoices in the store already. The period below is the same month that invoice
  // covers.
  const corrected = store.tmsInvoices.get("tms-invoice-5");
  putInvoice(store, {
    id: "tms-credit-note",
    number: `${corrected?.number}-G`,
    status: TmsInvoiceStatus.CREDITED,
    documentType: InvoiceDocumentKind.CREDIT_NOTE,
    netCents: 2_900n,
    periodStart: timestampFromDate(monthStart(now, -5)),
    periodEnd: timestampFromDate(monthStart(now, -4)),
    correctsInvoiceNumber: corrected?.number ?? "",
  });
}

function putInvoice(
  store: SeedWorld["store"],
  invoice: Omit<Partial<TmsInvoice>, "$typeName" | "$unknown"> & { id: string },
): void {
  const grossCents = withTax(invoice.netCents ?? 0n);
  // The caller's fields are spread last, so the credit note's documentType replaces the default,
  // and a grossCents passed in would replace the computed one.
  const record = create(TmsInvoiceSchema, {
    documentType: InvoiceDocumentKind.INVOICE,
    currency: PRICES.currency,
    grossCents,
    ...invoice,
  });
  store.tmsInvoices.put(invoice.id, record, FLEET);
}

function seedFreeStart({ store, now }: SeedWorld): void {
  // The contract and its modules share this end, so the whole free start lapses at one moment.
  const trialEndsAt = timestampFromDate(addDays(now, 12));
  const contract = create(TmsContractSchema, {
    organizationId: NEW_FLEET,
    state: TmsCommitmentState.FREE_START,
    path: TmsProductScope.DISPOSITION,
    term: TmsBillingTerm.ANNUAL,
    trialEndsAt,
    priceListVersion: TMS_PRICE_LIST.version ?? 0n,
    modules: fleetModules.map((moduleId) => ({ moduleId, state: TmsSubscriptionState.TRIAL, until: trialEndsAt })),
  });
  store.tmsContracts.put(NEW_FLEET, contract, NEW_FLEET);
  // Holds the legal name and address fields that billing readiness asks for. A payment method
  // still has to be set up before this fleet can commit.
  const issuer = create(OrganizationDocumentIssuerProfileSchema, {
    organizationId: NEW_FLEET,
    legalName: "Lahn Kurier GmbH",
    legalForm: "gmbh",
    registeredAddress: { line1: "Neue Kasseler Straße 62", postalCode: "35039", city: "Marburg", countryCode: "DE" },
    registerCourt: "Amtsgericht Marburg",
    registerNumber: "HRB 7731",
    managingDirectors: ["Holger Lahn"],
    vatId: "DE299871234",
  });
  store.documentIssuers.put(NEW_FLEET, issuer, NEW_FLEET);
}
