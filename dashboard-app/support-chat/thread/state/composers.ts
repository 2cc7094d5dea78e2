import { create } from "zustand";
import { registerSessionCache } from "#app/runtime";
import { noteKeptChanges } from "#app/runtime/records";
import type { ChatAttachmentQueueItem } from "#app/support-chat/attachments";
import type { ChatMessageToSend } from "#app/support-chat/client";
import type { ChatTimelineMessage } from "#app/support-chat/messages";

/** A message on its way, with all that is put back into the composer if it fails. */
export type Delivery = {
  message: ChatMessageToSend & { text: string };
  files: readonly ChatAttachmentQueueItem[];
  /** As its writer sees it until the platform has it. */
  shown: ChatTimelineMessage;
};

type Composer = {
  /** What was typed and not sent. */
  text: string;
  /** Messages arrive in the order in which they were written: only the first is being sent. */
  deliveries: readonly Delivery[];
  hasFailed: boolean;
  lastFailure?: Delivery | undefined;
};

const EMPTY: Composer = { text: "", deliveries: [], hasFailed: false };

/** What was written in each conversation and has not arrived: whoever looks at another chat finds it again. */
const useComposers = create<Record<string, Composer>>()(() => ({}));

registerSessionCache(() => useComposers.setState({}, true));

export const composerOf = (conversationId: string): Composer => useComposers.getState()[conversationId] ?? EMPTY;

export const useComposer = (conversationId: string): Composer =>
  useComposers((composers) => composers[conversationId] ?? EMPTY);

export function changeComposer(conversationId: string, fields: Partial<Composer>): void {
  const composer = { ...composerOf(conversationId), ...fields };
  useComposers.setState({ [conversationId]: composer });
  // Another page leaves it there, the end of the session does not.
  noteKeptChanges(`chat-text/${conversationId}`, composer.text.trim() !== "");
}
