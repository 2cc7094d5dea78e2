import { createClient } from "@connectrpc/connect";
import { useEffect, useState } from "react";
import { tellOrderPlaced } from "#app/orders";
import { openSessionBoundStorage, orderTransport, sessionEpochCallOptions, useDashboardRouter } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { findOrderSince } from "../data/find-new-order";
import { enteredOrderDigest } from "../state/entered-order";
import { useOrderDraftStore } from "../state/order-draft-store";
import { usePlaceOrderFormStore } from "../state/place-order-form-store";
import { findPlacedOrder, type OrderAttempt } from "./order-submission";
import { type OrderInReview, orderDestination, orderIdentity } from "./reviewed-order";
import { UnopenedOrderName } from "./unopened-order-name";

/** The notice about an order that is placed and whose page didn't open by itself. */
export const UNOPENED_TOAST = "unopened-order";

/** Whoever begins another order has no use for the notice about the last one. */
export const dismissUnopenedOrder = () => toast.dismiss(UNOPENED_TOAST);

const orders = createClient(OrderService, orderTransport);

/**
 * Speaks of an order that is placed and whose page never opened: the window has ended, or it was paid from elsewhere. A form
 * that still holds it is emptied. Answers with the order for which that was done, since the form then begins anew.
 */
export function useUnopenedOrder(
  contextKey: string | undefined,
  { isInternal, postOrderRedirectPath }: Pick<OrderInReview, "isInternal" | "postOrderRedirectPath">,
): string | undefined {
  const t = useTranslations("dashboardOrderConfirm");
  const locale = useLocale();
  const router = useDashboardRouter();
  const [emptied, setEmptied] = useState<string>();

  function speak(scope: string): void {
    const { unopened, noteOrderOpened } = useOrderDraftStore.getState();
    const href = unopened?.[scope];
    if (!href) return;
    noteOrderOpened(scope);
    const open = () => {
      dismissUnopenedOrder();
      void router.push(href);
    };
    toast.success(t("submitSuccess"), {
      id: UNOPENED_TOAST,
      description: <UnopenedOrderName href={href} onOpened={dismissUnopenedOrder} />,
      // Stays until somebody has seen it.
      duration: 0,
      actionProps: { children: t("externalTourExistsOpen"), onClick: open },
    });
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is placed while the form is open opens by itself
  useEffect(() => {
    if (!contextKey) return;
    speak(contextKey);
    const draft = useOrderDraftStore.getState().getDraftForUser(contextKey);
    if (!draft?.sentDigest) return;
    const identity = orderIdentity({ draft, scope: contextKey, isInternal });
    const attempt = { identity, destinationOf: orderDestination(locale, postOrderRedirectPath) };
    emptySentForm(attempt, draft.sentDigest).then(
      (orderId) => {
        setEmptied(orderId);
        speak(contextKey);
      },
      // Where it cannot be looked up, the next press finds it.
      () => {},
    );
  }, [contextKey]);
  return emptied;
}

/** Empties a form whose order is placed, unless something else was entered since. Answers with that order. */
async function emptySentForm(attempt: OrderAttempt, sentDigest: string): Promise<string | undefined> {
  const { scope, clientIntentId } = attempt.identity;
  const isUnchanged = async () => (await enteredOrderDigest(scope)) === sentDigest;
  if (!(await isUnchanged())) return undefined;
  const { storage, expectedSessionEpoch } = await openSessionBoundStorage();
  if (!storage) return undefined;
  const call = sessionEpochCallOptions(expectedSessionEpoch);
  const placed = await findPlacedOrder(attempt, {
    storage,
    readOrder: async (id) => (await orders.getOrder({ id }, call)).order,
    findOrderSince: (sinceMs, isIt) => findOrderSince(sinceMs, isIt, call),
  });
  if (!placed || !(await isUnchanged())) return undefined;
  usePlaceOrderFormStore.getState().clearFormForUser(scope);
  useOrderDraftStore.getState().clearDraftForUser(scope, placed.destinationHref);
  tellOrderPlaced(clientIntentId, placed.orderId);
  return placed.orderId;
}
