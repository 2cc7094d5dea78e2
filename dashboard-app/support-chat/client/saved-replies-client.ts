/*
 * Lists, stores and deletes an organization's saved replies through the messaging service. Both
 * changes take a requestId from the caller, who must reuse it when repeating the same attempt.
 */
import { createClient } from "@connectrpc/connect";
import { communicationsTransport } from "#app/runtime";
import type { CannedReply } from "#sdk/gen/communications/v1/canned_replies_pb";
import { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";

const service = createClient(MessagingService, communicationsTransport);

export const listSavedReplies = async (organizationId: string, signal?: AbortSignal): Promise<CannedReply[]> =>
  (await service.listCannedReplies({ organizationId }, { signal })).replies;

/** Stores a reply, or a new one when it has no id. The same attempt makes no second one. */
export async function storeSavedReply(
  organizationId: string,
  reply: CannedReply,
  requestId: string,
): Promise<CannedReply> {
  const answer = await service.saveCannedReply({ organizationId, requestId, reply });
  // If the answer carries no reply, the caller gets back the one it passed in, without an id if it
  // had none.
  return answer.reply ?? reply;
}

export async function deleteSavedReply(
  organizationId: string,
  { id, updatedAt }: CannedReply,
  requestId: string,
): Promise<void> {
  // The time of the last change is sent along only when the reply has one; otherwise the field is
  // left out.
  await service.deleteCannedReply({ organizationId, requestId, id, ...(updatedAt && { updatedAt }) });
}
