import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { orderCheckoutQueryKeys } from "#app/orders";
import { paymentsTransport, sessionEpochCallOptions } from "#app/runtime";
import { type CreatePaymentIntentResponse, PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { LedgerOperation, WalletService } from "#sdk/gen/payments/v1/wallet_pb";

const payments = createClient(PaymentService, paymentsTransport);
const wallet = createClient(WalletService, paymentsTransport);

/** `manual` holds the money until the order is delivered, `automatic` takes it at once. */
export type CaptureMethod = "manual" | "automatic";

const DAY_MS = 86_400_000;
/** Banks hold money for a week; a day of it is left for delays. */
const HOLD_DAYS = 6;

/** Money can only be held for orders that are delivered while the bank holds it. */
export function captureMethodFor(scheduledAt: string, durationMin: number, now: Date): CaptureMethod {
  const deliveredAt = Date.parse(scheduledAt) + durationMin * 60_000;
  return deliveredAt - now.getTime() > HOLD_DAYS * DAY_MS ? "automatic" : "manual";
}

type PaymentIntentInput = {
  orderId: string;
  quoteId: string;
  tipAmountCents?: number;
  currency?: string;
  captureMethod?: CaptureMethod;
  returnUrl?: string;
  acceptsHostedCheckout?: boolean;
  checkoutMethod?: string;
  postDeliveryChargesConsent?: boolean;
  /** Goes on with a payment that may have begun. */
  resume?: boolean;
  expectedSessionEpoch?: number | undefined;
};

const tip = (cents: number, currency: string) =>
  cents > 0 ? { tipAmount: { amountCents: BigInt(cents), currency } } : {};

/** The online payment of an order as far as it has come; nothing when none was begun that could go on. */
export async function readPayment(
  orderId: string,
  expectedSessionEpoch?: number,
): Promise<CreatePaymentIntentResponse | undefined> {
  try {
    return await payments.resumeOrderCheckout({ orderId }, sessionEpochCallOptions(expectedSessionEpoch));
  } catch (error) {
    if (ConnectError.from(error).code === Code.NotFound) return undefined;
    throw error;
  }
}

/** Begins the online payment of an order, or finds the one that was begun. */
export async function createPaymentIntent({
  orderId,
  quoteId,
  tipAmountCents = 0,
  currency = "eur",
  captureMethod = "manual",
  returnUrl = "",
  acceptsHostedCheckout = false,
  checkoutMethod = "",
  postDeliveryChargesConsent = false,
  resume = false,
  expectedSessionEpoch,
}: PaymentIntentInput): Promise<CreatePaymentIntentResponse> {
  const begun = resume && (await readPayment(orderId, expectedSessionEpoch));
  if (begun) return begun;
  return payments.createPaymentIntent(
    {
      orderId,
      quoteId,
      ...tip(tipAmountCents, currency),
      captureMethod,
      returnUrl,
      acceptsHostedCheckout,
      checkoutMethod,
      postDeliveryChargesConsent,
    },
    sessionEpochCallOptions(expectedSessionEpoch),
  );
}

/** Sets the price of an order aside from the organization's balance. */
export async function reserveBalance({
  orderId,
  quoteId,
  tipAmountCents,
  currency,
  idempotencyKey,
  expectedSessionEpoch,
}: {
  orderId: string;
  quoteId: string;
  tipAmountCents: number;
  currency: string;
  idempotencyKey: string;
  expectedSessionEpoch: number | undefined;
}): Promise<void> {
  const request = { orderId, quoteId, ...tip(tipAmountCents, currency), idempotencyKey };
  await wallet.recordLedgerPayment(
    { ...request, action: LedgerOperation.RESERVE },
    sessionEpochCallOptions(expectedSessionEpoch),
  );
}

export type OnlineMethod = { id: string; description: string };

/** The ways to pay online that the provider offers for an order that is about to be created. */
export function useOrderCheckoutMethods(
  scope: string,
  enabled: boolean,
  createIntentId: string,
  amount: { amountCents: number; captureMethod: CaptureMethod; locale: string },
) {
  return useQuery({
    queryKey: orderCheckoutQueryKeys.methods(scope, createIntentId, amount),
    queryFn: async ({ signal }): Promise<OnlineMethod[]> => {
      const { amountCents, captureMethod, locale } = amount;
      const price = { amountCents: BigInt(amountCents), currency: "eur" };
      const request = { orderId: createIntentId, amount: price, captureMethod, locale };
      const { methods } = await payments.getOrderCheckoutConfiguration(request, { signal });
      return methods.map(({ id, description }) => ({ id, description }));
    },
    enabled: enabled && scope !== "" && amount.amountCents > 0,
    placeholderData: (previous) => previous,
    meta: { silent: true },
  });
}

/** What an organization can spend from its balance now. */
export function useAvailableBalance(organizationId: string | null | undefined, enabled: boolean) {
  return useQuery({
    queryKey: ["order-available-balance", organizationId],
    queryFn: async ({ signal }) => {
      const { totals } = await wallet.getLedgerOverview(
        { ownerType: PartyType.ORGANIZATION, ownerId: organizationId ?? "" },
        { signal },
      );
      return { availableCents: Number(totals?.availableCents ?? 0n), currency: totals?.currency || "EUR" };
    },
    enabled: enabled && Boolean(organizationId),
    meta: { silent: true },
  });
}
