/*
 * Uploads a file to a chat in three requests whose order matters. The first announces name, type
 * and size and brings back a file id with an upload address; the second sends the bytes there; the
 * third confirms the id.
 */
import { assertFileTransferReady, requestDashboardJson, uploadToPresignedUrl } from "#app/runtime";
import {
  type AgentFileRecord,
  agentFileAnswerSchema,
  agentFileUploadGrantSchema,
  agentFileUploadRequestSchema,
} from "#sdk/agent";
import { agentThreadPath } from "../threads/thread-client";

export type AgentFileUpload = {
  threadId: string;
  body: Blob;
  mediaType: string;
  name: string;
  size: number;
  signal?: AbortSignal;
};

export type UploadAgentFile = (upload: AgentFileUpload) => Promise<AgentFileRecord>;

/** Brings a file into a chat: announced, sent to the storage, confirmed. A message then names it by its id. */
export const uploadAgentThreadFile: UploadAgentFile = async ({ threadId, body, mediaType, name, size, signal }) => {
  // Comes first, so that nothing has been announced if it throws.
  assertFileTransferReady();
  const path = agentThreadPath(threadId, "/files");
  const { file, upload } = await requestDashboardJson({
    method: "POST",
    path,
    body: { filename: name, mediaType, sizeBytes: size },
    requestSchema: agentFileUploadRequestSchema,
    responseSchema: agentFileUploadGrantSchema,
    signal,
  });
  // A refused upload arrives as `ok: false`; without the throw, a file whose bytes are missing
  // would be confirmed.
  const { ok } = await uploadToPresignedUrl({ url: upload.url, headers: upload.headers, body, signal });
  if (!ok) throw new Error("The file could not be uploaded.");
  const confirmed = await requestDashboardJson({
    method: "POST",
    path: `${path}/${encodeURIComponent(file.fileId)}/complete`,
    responseSchema: agentFileAnswerSchema,
    signal,
  });
  // The record from the confirmation, not the one from the announcement.
  return confirmed.file;
};
