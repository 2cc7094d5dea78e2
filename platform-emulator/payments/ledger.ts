import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import type { OrganizationType } from "#auth-config";
import {
  type LedgerEntry,
  LedgerEntrySchema,
  type LedgerTotals,
  LedgerTotalsSchema,
} from "#sdk/gen/payments/v1/wallet_pb";
import { fieldsOf } from "../store/fields-of";
import type { Store } from "../store/store";

/** From this debt on, carriers get no further work of the marketplace. */
export const DEBT_LIMIT_CENTS = 25_000n;

type Movement = {
  id?: string;
  direction: "credit" | "debit";
  amountCents: bigint;
  /** Pending money has been earned, but is not free yet; reserved money is set aside. */
  status?: "settled" | "pending" | "reserved";
  purpose: string;
  at: Date;
  details?: Record<string, string>;
};

/** What an organization holds on the platform. */
export const ledgerOf = (store: Store, organizationId: string): LedgerTotals =>
  store.ledgers.get(organizationId) ??
  store.ledgers.put(organizationId, create(LedgerTotalsSchema, { currency: "EUR" }), organizationId);

/** Writes down a movement of money and changes the balance with it. */
export function bookMovement(store: Store, organizationId: string, movement: Movement): LedgerEntry {
  const { id = randomUUID(), direction, amountCents, status = "settled", purpose, at, details } = movement;
  const totals = ledgerOf(store, organizationId);
  if (status === "settled") {
    const change = direction === "credit" ? amountCents : -amountCents;
    totals.availableCents += change;
    totals.balanceCents += change;
  } else {
    totals.pendingCents += amountCents;
    if (status === "reserved") totals.availableCents -= amountCents;
  }
  const entry = create(LedgerEntrySchema, {
    id,
    direction,
    amountCents,
    currency: "EUR",
    effectiveStatus: status,
    createdAt: at.toISOString(),
    metadata: JSON.stringify({ payment_purpose: purpose, ...details }),
  });
  return store.ledgerEntries.put(id, entry, organizationId);
}

/** Sets more of a balance aside for what it pays already, or less. Answers false when it does not suffice. */
export function changeReserve(store: Store, organizationId: string, entryId: string, amountCents: bigint): boolean {
  const entry = store.ledgerEntries.get(entryId);
  // Nothing is set aside before the order is paid.
  if (entry?.effectiveStatus !== "reserved") return true;
  const totals = ledgerOf(store, organizationId);
  if (totals.availableCents < amountCents) return false;
  entry.amountCents += amountCents;
  totals.pendingCents += amountCents;
  totals.availableCents -= amountCents;
  return true;
}

/** Earned money becomes free. */
export function releasePending(store: Store, organizationId: string, entry: LedgerEntry): void {
  const totals = ledgerOf(store, organizationId);
  totals.pendingCents -= entry.amountCents;
  totals.availableCents += entry.amountCents;
  totals.balanceCents += entry.amountCents;
  entry.effectiveStatus = "settled";
}

const atLeastZero = (cents: bigint) => (cents > 0n ? cents : 0n);

/** The balance as its owner sees it. Only carriers can owe the platform money. */
export function presentedTotals(totals: LedgerTotals, type: OrganizationType): LedgerTotals {
  const isCarrier = type === "fleet" || type === "driver";
  const amountOwedCents = atLeastZero(-totals.balanceCents);
  return create(LedgerTotalsSchema, {
    ...fieldsOf(totals),
    payoutAvailableCents: atLeastZero(totals.availableCents),
    amountOwedCents,
    netBalanceCents: totals.balanceCents,
    debtLimitCents: isCarrier ? DEBT_LIMIT_CENTS : 0n,
    marketplaceWorkPaused: isCarrier && amountOwedCents >= DEBT_LIMIT_CENTS,
  });
}
