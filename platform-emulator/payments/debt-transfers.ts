/*
 * Turns a transfer notice into a carrier's credit. The reference is compared with debtReference of
 * each organization, and the match is credited through recordActivity, which writes both the
 * ledger and the earnings list. Null means that the request is meant for another handler, and it
 * is answered before the body is read.
 */
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Backend } from "../backend";
import { recordActivity } from "./carrier-earnings";
import { debtReference } from "./wallet-service";

/** The platform's bank: a `POST` to `/bank/transfers` with `reference` and `cents` pays what a carrier owes. */
export async function answerBankTransfer(backend: Backend, request: Request): Promise<Response | null> {
  if (request.method !== "POST" || new URL(request.url).pathname !== "/bank/transfers") return null;
  const { accounts, store, clock } = backend;
  const form = new URLSearchParams(await request.text());
  const cents = Number(form.get("cents"));
  const payer = accounts.organization.find(({ id }) => debtReference(String(id)) === form.get("reference"));
  // Number(null) is 0, so a missing amount fails here like zero, a negative or a fraction such as
  // 12.5, which BigInt would throw on.
  if (!payer || !Number.isSafeInteger(cents) || cents <= 0) return new Response("Unknown reference", { status: 400 });
  const at = clock.now();
  recordActivity(store, String(payer.id), {
    id: `transfer-${at.getTime()}`,
    kind: EarningsEntryType.DEBT_PAYMENT,
    amountCents: BigInt(cents),
    direction: "credit",
    purpose: "marketplace_debt_payment",
    at,
  });
  return new Response("Received");
}
