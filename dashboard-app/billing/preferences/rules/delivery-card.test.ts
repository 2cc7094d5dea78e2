/*
 * Checks how a readiness answer becomes the card view. Each table case lays a few fields over a
 * valid card and agreement, builds a message from them and compares the whole view. The second
 * test covers a blank agreement field and an absent answer.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  GetOrganizationDeliveryBillingReadinessResponseSchema,
  DeliveryBillingReadinessStatus as Reason,
} from "#sdk/gen/payments/v1/checkout_pb";
import { deliveryCardView } from "./delivery-card";

/**
 * The space after "visa" makes the cases that expect a card check trimming too.
 */
const paymentMethod = { brand: "visa ", last4: "4242", expMonth: 9, expYear: 2030 };
const paymentAgreement = { version: "1", displayText: "text", termsUrl: "https://x.example", termsVersion: "2" };

// Where ready is left out, the message has false. The last case contradicts itself, so it must
// come out neither ready nor expired.
it.each([
  [{ ready: true, reason: Reason.READY }, "ready"],
  [{ ready: true, reason: Reason.READY, paymentMethod: { ...paymentMethod, last4: "42a2" } }, "unavailable"],
  [{ reason: Reason.PAYMENT_METHOD_MISSING }, "missing"],
  [{ reason: Reason.CARD_EXPIRED }, "expired"],
  [{ reason: Reason.CARD_EXPIRED, paymentMethod: undefined }, "unavailable"],
  [{ reason: Reason.PAYMENT_METHOD_REQUIRES_ACTION }, "action_required"],
  [{ ready: true, reason: Reason.CARD_EXPIRED }, "unavailable"],
])("%j is %s", (readiness, state) => {
  const sent = create(GetOrganizationDeliveryBillingReadinessResponseSchema, {
    paymentMethod,
    paymentAgreement,
    ...readiness,
  });
  // The missing case still sends the default card, yet the view must hold none.
  const hasCard = state !== "missing" && state !== "unavailable";
  expect(deliveryCardView(sent)).toEqual({
    agreement: paymentAgreement,
    card: hasCard ? { ...paymentMethod, brand: "visa" } : null,
    state,
  });
});

it("knows no agreement that lacks its version", () => {
  const blank = { paymentAgreement: { ...paymentAgreement, termsVersion: " " } };
  const sent = create(GetOrganizationDeliveryBillingReadinessResponseSchema, blank);
  expect(deliveryCardView(sent).agreement).toBeNull();
  expect(deliveryCardView(null)).toEqual({ agreement: null, card: null, state: "unavailable" });
});
