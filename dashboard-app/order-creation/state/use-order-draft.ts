/*
 * Ties the stored order drafts to whoever is using the app: the scope yields a context key, the
 * selector reads the draft under that key, and the actions write back under the same one.
 */
import { useMemo } from "react";
import type { OrderDraft } from "../rules/order-draft";
import { ANONYMOUS_ORDER_DRAFT_KEY, useOrderDraftStore } from "./order-draft-store";
import { useStoreHydration } from "./session-drafts";
import { useDraftScope } from "./use-place-order-form";

/** The order that the current user is about to send, if there is one. */
export function useOrderDraft() {
  const { contextKey, isSignedIn } = useDraftScope(ANONYMOUS_ORDER_DRAFT_KEY);
  const isHydrated = useStoreHydration(useOrderDraftStore);
  const draft = useOrderDraftStore(({ drafts }) => drafts[contextKey] ?? null);
  // The actions keep their identity until the context key changes, so they can stand in dependency
  // lists without causing reruns.
  const actions = useMemo(
    () => ({
      setDraft: (next: OrderDraft) => useOrderDraftStore.getState().setDraftForUser(contextKey, next),
      updateDraft: (patch: Partial<OrderDraft>) => useOrderDraftStore.getState().updateDraftForUser(contextKey, patch),
      clearDraft: (orderHref?: string) => useOrderDraftStore.getState().clearDraftForUser(contextKey, orderHref),
    }),
    [contextKey],
  );
  return { draft, contextKey, isSignedIn, isHydrated, ...actions };
}
