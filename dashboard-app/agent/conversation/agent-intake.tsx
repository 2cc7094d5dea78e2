/*
 * Shows the intake drafts inside the chat and lets one at a time be reviewed in place. Edits and
 * created orders come from the registry's store, the latter merged with what the chat messages
 * tell. Choosing a draft sets `reviewed`, which mounts the review below the list and disables the
 * list until `endReview` clears it. Nothing is drawn until the view's code has arrived.
 */
import { useCallback, useMemo, useState } from "react";
import { useStore } from "zustand";
import { useDashboardRouter } from "#app/runtime";
import type { IntakeDraft, IntakeDraftEdit, IntakeDraftsResult } from "#sdk/agent";
import { useLateCode } from "#ui/foundation";
import { readAgentAttachment } from "../files/agent-files";
import type { IntakeArrival } from "../intake-drafts";
import { useAgentConversation } from "../sessions/agent-conversation";
import { createdFromDrafts } from "../tools/created-from-drafts";

/**
 * Kept outside the component so that the hook gets the same function on each render.
 */
const loadDrafts = () => import("../intake-drafts/view");
const NO_EDITS: Readonly<Record<string, IntakeDraftEdit>> = {};

/** The orders that the agent has read out of a file or an e-mail, to be checked and created. */
export function AgentIntake({ result }: { result: IntakeDraftsResult }) {
  const { surface, uiContext, files, onOpenOrder, onOrderEditorOpened, followGrowth } = useAgentConversation();
  const { registry, activeThreadId, organizationId, userId, chat } = surface;
  const router = useDashboardRouter();
  const view = useLateCode(loadDrafts, true);
  const draftEdits = useStore(registry.store, (state) => state.draftEdits[activeThreadId]) ?? NO_EDITS;
  const noted = useStore(registry.store, (state) => state.createdOrderIds);
  // Notes from the store are spread last, so they win over the messages where both have the same
  // key.
  const createdOrderIds = useMemo(() => ({ ...createdFromDrafts(chat.messages), ...noted }), [chat.messages, noted]);
  const [reviewed, setReviewed] = useState<{ draft: IntakeDraft; windows: readonly IntakeArrival[] }>();
  // Keeps one identity across renders, so the review can use it in effects without running them
  // again.
  const endReview = useCallback(() => setReviewed(undefined), []);
  // Has to stay below the hooks: returning earlier would change how many of them run between
  // renders, which React does not allow.
  if (!view) return null;

  // Finds what a draft was read from: the inbox conversation if there is one, otherwise an
  // attachment in this chat. Undefined means that there is nothing to open.
  function sourceOpener({ source }: IntakeDraft): (() => void) | undefined {
    const { conversationId, label } = source;
    if (conversationId) return () => router.push(`/fleet/inbox?conversationId=${encodeURIComponent(conversationId)}`);
    // Matches by file name, and the latest match wins: if `orders.pdf` was attached twice, the
    // second is opened. Attachments without a `fileId` are passed over.
    const attached = chat.messages
      .flatMap(({ parts }) => parts)
      .map(readAgentAttachment)
      .findLast((file) => file?.fileId && file.filename === label);
    const { open } = files;
    if (!attached?.fileId || !open) return undefined;
    // The copy carries the `fileId` checked above as a definite string, which the type of
    // `attached` alone does not promise.
    const file = { ...attached, fileId: attached.fileId };
    return () => open(file);
  }

  return (
    <div ref={followGrowth}>
      <view.AgentIntakeDrafts
        drafts={result.drafts}
        vehicleTypes={result.vehicleTypes}
        duplicateCheckComplete={result.duplicateCheckComplete}
        organizationId={organizationId}
        draftEdits={draftEdits}
        onDraftEdits={(draftId, edit) => registry.setDraftEdits(activeThreadId, draftId, edit)}
        createdOrderIds={createdOrderIds}
        onCreated={registry.noteCreatedOrder}
        disabled={!uiContext.canCreateOrder || chat.status !== "ready" || reviewed !== undefined}
        onReview={(draft, windows) => setReviewed({ draft, windows })}
        onOpenOrder={onOpenOrder}
        onOpenSource={sourceOpener}
      />
      {reviewed && (
        <view.IntakeDraftReview
          {...reviewed}
          scope={{ userId, organizationId }}
          onPlaced={onOrderEditorOpened}
          onEnd={endReview}
        />
      )}
    </div>
  );
}
