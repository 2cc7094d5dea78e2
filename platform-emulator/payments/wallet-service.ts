import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import {
  LedgerEntrySchema,
  LedgerOperation,
  LedgerTotalsSchema,
  type WalletService,
} from "#sdk/gen/payments/v1/wallet_pb";
import type { Backend } from "../backend";
import { findOrder } from "../orders/order-changes";
import { callerOf } from "../rpc/caller-context";
import { invalid, refusal } from "../rpc/refusal";
import { securePayment } from "./payment-intents";

/** A customer's balance, as far as paying for orders needs it. */
export function walletMethods(backend: Backend): Partial<ServiceImpl<typeof WalletService>> {
  const { store, clock } = backend;
  const totalsOf = (organizationId: string) =>
    store.ledgers.get(organizationId) ??
    store.ledgers.put(organizationId, create(LedgerTotalsSchema, { currency: "EUR" }), organizationId);

  return {
    getLedgerOverview: (_, context) => ({ totals: totalsOf(callerOf(context).organizationId) }),

    listLedgerEntries: ({ limit }, context) => {
      const entries = store.ledgerEntries.list(callerOf(context).organizationId).reverse();
      return { entries: entries.slice(0, limit || 20), hasMore: entries.length > (limit || 20) };
    },

    recordLedgerPayment: ({ orderId, tipAmount, action }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      if (action !== LedgerOperation.RESERVE) throw invalid("the platform settles reserved money itself");
      const amountCents = (order.fareTotal?.amountCents ?? 0n) + (tipAmount?.amountCents ?? 0n);
      const totals = totalsOf(caller.organizationId);
      if (totals.availableCents < amountCents) {
        throw refusal(Code.FailedPrecondition, "LEDGER_BALANCE_INSUFFICIENT", "the balance does not suffice");
      }
      totals.availableCents -= amountCents;
      totals.pendingCents += amountCents;
      const entry = create(LedgerEntrySchema, {
        id: randomUUID(),
        direction: "debit",
        amountCents,
        currency: "EUR",
        effectiveStatus: "reserved",
        createdAt: clock.now().toISOString(),
        metadata: JSON.stringify({ payment_purpose: "order", order_id: orderId }),
      });
      store.ledgerEntries.put(entry.id, entry, caller.organizationId);
      securePayment(backend, order, entry.id, "wallet");
      return { entry };
    },
  };
}
