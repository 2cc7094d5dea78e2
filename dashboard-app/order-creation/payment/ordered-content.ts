import { type CreateOrderRecoveryRecord, type CreateOrderSubmissionPlan, digestText, isRecord } from "#app/runtime";
import { isSoonestPickup } from "../rules/pickup-schedule";

/** Fields of a request that say what the order costs and how it is paid. */
const TERMS: readonly string[] = [
  "agreedPriceCents",
  "billingMode",
  "cashCollectionWaypoint",
  "cashPayer",
  "currency",
  "customPriceCents",
  "driverCollectsCash",
  "noPrice",
  "paymentMethod",
  "promoCode",
  "tipAmountCents",
];

/** What changes by itself, when a price is asked anew or the form is opened again. */
const INCIDENTAL: readonly string[] = ["fleetQuoteId", "locale", "quoteId", "vehicleSelectionSource"];

function readRequest(requestJson: string): { content: Record<string, unknown>; terms: Record<string, unknown> } {
  const request: unknown = JSON.parse(requestJson);
  const fields = Object.entries(isRecord(request) ? request : {}).filter(([name]) => !INCIDENTAL.includes(name));
  const isTerm = ([name]: [string, unknown]) => TERMS.includes(name);
  return {
    content: Object.fromEntries(fields.filter((field) => !isTerm(field))),
    terms: Object.fromEntries(fields.filter(isTerm)),
  };
}

/**
 * What is ordered, without its price, in a form that tells nothing about it. With the moment at which it is ordered, a
 * pickup as soon as possible has no time of its own.
 */
export function orderDigest(requestJson: string, orderedAt?: Date): Promise<string> {
  const { content } = readRequest(requestJson);
  const isSoonest = orderedAt && isSoonestPickup(new Date(String(content.scheduledTime)), orderedAt);
  return digestText(JSON.stringify(isSoonest ? { ...content, scheduledTime: "soonest" } : content));
}

/** Whether a record was made for the order that somebody sees now, whatever it costs. */
export async function isSameOrder(
  earlier: CreateOrderRecoveryRecord,
  requestJson: string,
  now: Date,
): Promise<boolean> {
  const { createdAtMs, orderDigest: noted } = earlier;
  const begun =
    noted ?? (earlier.stage === "terminal" ? undefined : await orderDigest(earlier.requestJson, new Date(createdAtMs)));
  // A time that was chosen by the clock may have become the soonest one since.
  return begun === (await orderDigest(requestJson, now)) || begun === (await orderDigest(requestJson));
}

type Deal = { requestJson: string; submissionPlan: CreateOrderSubmissionPlan };

/** Whether both cost the same and are paid in the same way. A price that is asked anew has another id, and says the same. */
export function hasSameTerms(earlier: Deal, now: Deal): boolean {
  const termsOf = ({ requestJson, submissionPlan: { reviewedQuoteId: _, ...plan } }: Deal) =>
    JSON.stringify([readRequest(requestJson).terms, Object.entries(plan).sort()]);
  return termsOf(earlier) === termsOf(now);
}
