/*
 * Emails the caller a subject with the paper's title and the order's reference, and the addresses
 * along the route as text. Both handlers share `send` and differ only in the title words they
 * pass, which also keep their pauses apart.
 */
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { languageOf, type Words } from "../auth/user-language";
import type { Backend } from "../backend";
import { referenceOf } from "../documents/order-paper";
import { callerOf } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { isOwnOrder } from "./order-access";
import { findOrder } from "./order-changes";
import { orderPlaces } from "./order-route";

const PAUSE_MS = 60_000;

/** Sends the papers of a delivered order once more, to whoever asks for them. */
export function orderLetterMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { accounts, store, clock, deliver } = backend;

  function send(papers: Words, context: Parameters<typeof callerOf>[0], orderId: string) {
    const caller = callerOf(context);
    const order = findOrder(backend, caller, orderId);
    // An unfinished order and one that isn't the caller's own get the same answer.
    if (order.status !== OrderStatus.COMPLETED || !isOwnOrder(order, caller)) throw notFound("document");
    const paper = papers[languageOf(accounts.user.find(({ id }) => id === caller.userId))];
    // The key uses the English title in either language, so switching language doesn't get round
    // the pause. Receipt and invoice each have their own pause per order, shared by all who may
    // ask.
    const key = `letter/${papers.en}/${order.id}`;
    const now = clock.now().getTime();
    // Without an earlier sending the time counts as 0, so the first request passes. After one at
    // 12:00:00, a request at 12:00:59 is refused and one at 12:01:00 goes out.
    if (now - Number(store.values.get(key) ?? 0) < PAUSE_MS) {
      throw new ConnectError("it has only just been sent", Code.ResourceExhausted);
    }
    store.values.set(key, now);
    const subject = `${paper} #${referenceOf(order)}`;
    const text = orderPlaces(order)
      .map(({ address }) => address)
      .join(" – ");
    deliver({ to: caller.email, kind: "email", subject, text });
    return {};
  }

  return {
    resendOrderReceipt: ({ orderId }, context) => send({ de: "Auftragsbeleg", en: "Order receipt" }, context, orderId),
    resendOrderTaxDocument: ({ orderId }, context) => send({ de: "Rechnung", en: "Invoice" }, context, orderId),
  };
}
