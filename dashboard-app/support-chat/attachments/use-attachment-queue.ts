import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { useAttachmentPreviews } from "#app/support-chat/messages";
import { createAttachmentQueue, type QueueInputs } from "./attachment-queue";

/** The files of one composer. They are forgotten when it goes away. */
export function useChatAttachmentQueue(inputs: Omit<QueueInputs, "onUploaded">) {
  const previews = useAttachmentPreviews();
  const current = useRef<QueueInputs>(inputs);
  useEffect(() => {
    current.current = { ...inputs, onUploaded: previews?.remember };
  });
  const [store] = useState(() => createAttachmentQueue(() => current.current));
  const state = useSyncExternalStore(store.subscribe, store.getSnapshot);
  useEffect(() => store.clear, [store]);
  return { ...store, ...state };
}
