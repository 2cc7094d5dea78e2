/*
 * Plays both payment loops against scripted answers, without a server or a card form. Each case
 * lists what the sender answers in turn and what the payer does, then checks whether the loop
 * returns or which outcome its error carries. The priority fee cases also check what the second
 * request says.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it, vi } from "vitest";
import { OrderChangeState, OrderPaymentActionSchema } from "#sdk/gen/orders/v1/order_pb";
import { type CardOutcome, runOrderChangePayment, runPriorityFeePayment } from "./payment-loops";

const request = { id: "o1", amountCents: 500n, paymentOperationId: "op", paymentReturnUrl: "https://d" };
/**
 * With no checkout URL the payment counts as one for the card form, so a customer session is
 * fetched for it.
 */
const action = (checkoutUrl = "") => create(OrderPaymentActionSchema, { paymentIntentId: "pi", checkoutUrl });

// The states are the answers in order, where "action" means an empty state with a payment to
// confirm. In the case "one given up too late" the payer cancels, but the second answer is already
// "applied", so the loop succeeds.
it.each([
  { name: "nothing to pay", states: ["applied"], outcome: undefined, result: "applied" },
  { name: "a paid card", states: ["action", "applied"], outcome: "confirmed", result: "applied" },
  { name: "a card that was given up", states: ["action", "canceled"], outcome: "canceled", result: "canceled" },
  { name: "one given up too late", states: ["action", "applied"], outcome: "canceled", result: "applied" },
  { name: "money to return", states: ["action", "refund_required"], outcome: "canceled", result: "refund_required" },
  { name: "a fee that came too late", states: ["action", "refunded"], outcome: "confirmed", result: "refunded" },
  { name: "a payer on another page", states: ["action"], outcome: "redirected", result: "pending" },
  { name: "an undecided payment", states: ["action", "processing"], outcome: "confirmed", result: "pending" },
] as const)("ends with $result after $name", async ({ states, result, ...payer }) => {
  const left: string[] = [...states];
  const send = vi.fn(async () => {
    // A request beyond the script gets an empty state.
    const state = left.shift() ?? "";
    return {
      paymentState: state === "action" ? "" : state,
      paymentOperationId: "",
      paymentAction: state === "action" ? action() : undefined,
    };
  });
  const outcome = payer.outcome ?? "confirmed";
  const confirm = vi.fn(async () => outcome);
  const paying = runPriorityFeePayment(request, send, confirm, async () => "session");
  if (result === "applied") expect((await paying).paymentState).toBe("applied");
  else await expect(paying).rejects.toMatchObject({ outcome: result });
  // A case with a single request never got past the first answer or the redirect, so it has no
  // second request to check. The answers carry an empty operation id, which is why the "op" of the
  // request is expected again.
  if (send.mock.calls.length > 1) {
    expect(send).toHaveBeenLastCalledWith({ ...request, cancelPayment: outcome === "canceled" });
    expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ customerSession: "session" }));
  }
});

// An empty last entry means success. In the last row the answer "applied" is never fetched,
// because a canceled card ends this loop before its second request.
it.each<[OrderChangeState, CardOutcome, string]>([
  [OrderChangeState.APPLIED, "confirmed", ""],
  [OrderChangeState.AWAITING_CUSTOMER, "confirmed", "pending"],
  [OrderChangeState.REFUNDED, "confirmed", "refunded"],
  [OrderChangeState.DECLINED, "confirmed", "closed"],
  [OrderChangeState.APPLIED, "canceled", "canceled"],
])("a change in state %s after a %s payment", async (state, outcome, problem) => {
  const answers = [{ paymentAction: action() }, { changeRequest: { state } as never }];
  const paying = runOrderChangePayment(
    async () => answers.shift() ?? {},
    async () => outcome,
  );
  if (problem) await expect(paying).rejects.toMatchObject({ outcome: problem });
  else await paying;
});
