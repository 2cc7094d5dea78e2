/*
 * Connects the view of the intake drafts to the chat, the order form and the router. The view is
 * loaded lazily, and edits to drafts are kept in the registry's store under the active thread, so
 * they are read from there and written back through `setDraftEdits`. `review` turns a draft into
 * order form data, puts it into two stores and only then navigates to the form.
 */
import { useStore } from "zustand";
import type { IntakeArrival } from "#app/agent/intake-drafts";
import type { AgentIntakeDraftsProps } from "#app/agent/intake-drafts/view";
import {
  ANONYMOUS_ORDER_DRAFT_KEY,
  ANONYMOUS_PLACE_ORDER_KEY,
  useOrderDraftStore,
  usePlaceOrderFormStore,
} from "#app/order-creation";
import { createLazyClientComponent, persistenceScopeKey, useDashboardRouter } from "#app/runtime";
import type { IntakeDraft, IntakeDraftEdit, IntakeDraftsResult } from "#sdk/agent";
import { toast } from "#ui/toast";
import { useAgentConversation } from "./agent-conversation";

const AgentIntakeDrafts = createLazyClientComponent<AgentIntakeDraftsProps>(() =>
  import("#app/agent/intake-drafts/view").then((view) => view.AgentIntakeDrafts),
);

/**
 * One shared object, because the selector below must return the same reference while there are no
 * edits. A fresh `{}` on each call would look like a change to the store hook every time.
 */
const NO_EDITS: Readonly<Record<string, IntakeDraftEdit>> = {};

/** The orders that the agent has read out of a file or an e-mail: to be put right, created or opened in the order form. */
export function AgentIntakeResult({ result: { drafts, duplicateCheckComplete } }: { result: IntakeDraftsResult }) {
  const { say, surface, uiContext, onOpenOrder, onOrderEditorOpened } = useAgentConversation();
  // `isResponding` disables the drafts while the agent answers, as does lacking the right to
  // create orders.
  const { registry, activeThreadId, organizationId, userId, isResponding } = surface;
  const router = useDashboardRouter();
  const draftEdits = useStore(registry.store, (state) => state.draftEdits[activeThreadId] ?? NO_EDITS);

  // A failed import, conversion or store write shows one error toast and stops here, so the order
  // form is not opened without its data.
  async function review(draft: IntakeDraft, windows: readonly IntakeArrival[]): Promise<void> {
    try {
      const { intakeDraftToOrderForm } = await import("#app/agent/intake-drafts");
      const order = intakeDraftToOrderForm(draft, windows);
      // Both stores are keyed by user and organization, so a draft prepared here belongs to that
      // pair alone.
      const keyOf = (anonymousKey: string) => persistenceScopeKey(userId, organizationId, anonymousKey);
      usePlaceOrderFormStore.getState().setFormForUser(keyOf(ANONYMOUS_PLACE_ORDER_KEY), order.form);
      useOrderDraftStore.getState().setDraftForUser(keyOf(ANONYMOUS_ORDER_DRAFT_KEY), order.draft);
    } catch {
      toast.error(say({ key: "error.tool.failed" }));
      return;
    }
    const { conversationId } = draft.source;
    // Only a draft that came from a conversation carries its origin along. An id of `c/1` adds
    // `&source=email-intake&review=c%2F1`, and without an id the path ends at `create-order`.
    const source = conversationId ? `&source=email-intake&review=${encodeURIComponent(conversationId)}` : "";
    await router.push(`/fleet/dispatch?panel=create-order${source}`);
    // Called after the navigation has been awaited, and not at all when preparing the draft
    // failed.
    onOrderEditorOpened?.();
  }

  return (
    <AgentIntakeDrafts
      drafts={drafts}
      duplicateCheckComplete={duplicateCheckComplete}
      organizationId={organizationId}
      draftEdits={draftEdits}
      onDraftEdits={(draftId, edit) => registry.setDraftEdits(activeThreadId, draftId, edit)}
      disabled={!uiContext.canCreateOrder || isResponding}
      onReview={(draft, windows) => void review(draft, windows)}
      onOpenOrder={onOpenOrder}
      onOpenSource={({ source: { conversationId } }) =>
        conversationId
          ? () => void router.push(`/fleet/inbox?conversationId=${encodeURIComponent(conversationId)}`)
          : undefined
      }
    />
  );
}
