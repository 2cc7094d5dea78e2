/*
 * Reads, previews, downloads and edits the files of an agent chat. Each request goes to a path
 * below the chat's thread, built by one helper. The bytes take two steps: the dashboard answers
 * with a link, and the content is then loaded from that link. The download and the hook share this
 * route, and the hook also owns the object URL made of the bytes.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { downloadPresignedFile, requestDashboardJson } from "#app/runtime";
import { saveFile } from "#app/transport-documents";
import {
  type AgentCellEdit,
  type AgentFilePreview,
  type AgentFileRecord,
  agentFileAnswerSchema,
  agentFileEditsSchema,
  agentFileLinkSchema,
  agentFilePreviewSchema,
} from "#sdk/agent";
import { agentThreadPath } from "../threads/thread-client";
import type { AgentOpenFile } from "./agent-files";

/**
 * The id is encoded, so a slash in it cannot start a new path segment. `below` is appended as it
 * is and brings its own leading slash, as in "/preview".
 */
const filePath = (threadId: string, fileId: string, below = "") =>
  agentThreadPath(threadId, `/files/${encodeURIComponent(fileId)}${below}`);

/** The bytes of a chat's file. */
export async function fetchAgentFile(threadId: string, fileId: string, signal?: AbortSignal): Promise<Blob> {
  const path = filePath(threadId, fileId);
  // Both steps get the same signal, so a cancelled query stops whichever one is running.
  const { url } = await requestDashboardJson({ method: "GET", path, responseSchema: agentFileLinkSchema, signal });
  return downloadPresignedFile(url, { signal });
}

/** Saves a file of a chat where the user keeps his downloads. */
export async function downloadAgentFile(threadId: string, { fileId, filename }: AgentOpenFile): Promise<void> {
  saveFile(await fetchAgentFile(threadId, fileId), filename);
}

export const fetchAgentFilePreview = (
  threadId: string,
  fileId: string,
  signal?: AbortSignal,
): Promise<AgentFilePreview> =>
  requestDashboardJson({
    method: "GET",
    path: filePath(threadId, fileId, "/preview"),
    responseSchema: agentFilePreviewSchema,
    signal,
  });

/** Keeps an edited copy; the file itself stays as it was. */
export async function saveAgentFileEdits(
  threadId: string,
  fileId: string,
  edits: readonly AgentCellEdit[],
  idempotencyKey: string,
): Promise<AgentFileRecord> {
  const { file } = await requestDashboardJson({
    method: "POST",
    path: filePath(threadId, fileId, "/edits"),
    body: { edits },
    requestSchema: agentFileEditsSchema,
    responseSchema: agentFileAnswerSchema,
    idempotencyKey,
  });
  return file;
}

/** The bytes of an open file, and an address for them while it is open. */
export function useAgentFileBytes(threadId: string, { fileId, mediaType }: AgentOpenFile, enabled: boolean) {
  // Bytes once loaded do not go stale while the file is open, and `gcTime: 0` drops them from the
  // cache as soon as nothing uses them. `mediaType` is not in the key because it only shapes the
  // address below, not the request.
  const { data, error, refetch } = useQuery({
    queryKey: ["dispatch-agent-file", threadId, fileId],
    queryFn: ({ signal }) => fetchAgentFile(threadId, fileId, signal),
    enabled,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
    meta: { silent: true },
  });
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    if (!data) return;
    // Wrapped once more so that the address carries the file's own media type.
    const address = URL.createObjectURL(new Blob([data], { type: mediaType }));
    setUrl(address);
    // Without the revoke the browser would hold the bytes until the page is left; clearing the
    // state keeps a dead address from being shown.
    return () => {
      URL.revokeObjectURL(address);
      setUrl(undefined);
    };
  }, [data, mediaType]);
  return { blob: data, url, error, refetch };
}
