/*
 * Connects an attachment queue to a React component. The queue reads its inputs through the
 * `Composer` object, which an effect refreshes after each render, so one queue lives on while
 * policy and callbacks change. Composers with a `keptAs` key stay in `kept` across unmounts until
 * the session cache is cleared.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { registerSessionCache } from "#app/runtime";
import { useAttachmentPreviews } from "#app/support-chat/messages";
import { createAttachmentQueue, type QueueInputs } from "./attachment-queue";

type Composer = { inputs: QueueInputs; queue: ReturnType<typeof createAttachmentQueue> };

const kept = new Map<string, Composer>();

registerSessionCache(() => {
  for (const { queue } of kept.values()) queue.clear();
  kept.clear();
});

function openComposer(inputs: QueueInputs, keptAs: string | undefined): Composer {
  const held = keptAs === undefined ? undefined : kept.get(keptAs);
  if (held) return held;
  const composer: Composer = { inputs, queue: createAttachmentQueue(() => composer.inputs) };
  if (keptAs !== undefined) kept.set(keptAs, composer);
  return composer;
}

/** The files of one composer. They are forgotten when it goes away, unless they are `keptAs` those of a conversation. */
export function useChatAttachmentQueue(inputs: Omit<QueueInputs, "onUploaded">, keptAs?: string) {
  const previews = useAttachmentPreviews();
  // Chosen on the first render only; a different `keptAs` later does not switch to another queue.
  const [composer] = useState(() => openComposer(inputs, keptAs));
  useEffect(() => {
    composer.inputs = { ...inputs, onUploaded: previews?.remember };
  });
  const { queue } = composer;
  const state = useSyncExternalStore(queue.subscribe, queue.getSnapshot);
  // Returns `clear` as the cleanup, which cancels transfers and revokes previews on unmount.
  useEffect(() => (keptAs === undefined ? queue.clear : undefined), [queue, keptAs]);
  return { ...queue, ...state };
}
