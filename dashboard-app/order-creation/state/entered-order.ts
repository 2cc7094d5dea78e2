import { canonicalText, digestText } from "#app/runtime";
import type { OrderStop } from "../rules/order-stop";
import { useOrderDraftStore } from "./order-draft-store";
import { usePlaceOrderFormStore } from "./place-order-form-store";

/** Tells later, also after a restart, whether form and draft still hold the same order. */
export function enteredOrderDigest(key: string): Promise<string> {
  const form = usePlaceOrderFormStore.getState().getFormForUser(key);
  const draft = useOrderDraftStore.getState().getDraftForUser(key);
  const stops = form?.stops.map(withoutSuggestedContact);
  return digestText(
    canonicalText([
      { ...form, stops },
      { ...draft, sentDigest: undefined },
    ]),
  );
}

/** A form that opens again may fill in by itself whom nobody had named. */
function withoutSuggestedContact({ deliveryInfo, hasSuggestedContact, ...stop }: OrderStop) {
  const isNamed = !hasSuggestedContact && (deliveryInfo?.name || deliveryInfo?.phone);
  return isNamed ? { ...stop, deliveryInfo } : stop;
}
