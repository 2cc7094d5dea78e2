import { AGENT_FILE_MAX_BYTES, AGENT_FILE_MEDIA_TYPES, AGENT_SESSION_FILE_PREFIX } from "#sdk/agent";
import type { AgentPart } from "../turns/agent-message";

/** A file of a chat, as far as a message knows it. */
export type AgentAttachment = {
  filename: string;
  mediaType: string;
  fileId?: string;
  sizeBytes?: number;
};

/** A file that can be opened beside the chat. */
export type AgentOpenFile = AgentAttachment & { fileId: string };

/** The file that a part of a user's message stands for. */
export function readAgentAttachment(part: AgentPart): AgentAttachment | undefined {
  if (part.type === "file") {
    const { url, filename = "", mediaType } = part;
    const isStored = url.startsWith(AGENT_SESSION_FILE_PREFIX);
    return { filename, mediaType, ...(isStored && { fileId: url.slice(AGENT_SESSION_FILE_PREFIX.length) }) };
  }
  if (part.type !== "data-attachment") return undefined;
  const { data } = part as { data?: unknown };
  if (typeof data !== "object" || data === null) return undefined;
  const { filename, mediaType, fileId, sizeBytes } = data as Record<string, unknown>;
  if (typeof filename !== "string" || typeof mediaType !== "string") return undefined;
  return {
    filename,
    mediaType,
    ...(typeof fileId === "string" && { fileId }),
    ...(typeof sizeBytes === "number" && { sizeBytes }),
  };
}

export type AgentFilePreviewKind = "table" | "pdf" | "image" | "text" | "none";

const TABLES = ["text/csv", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"];
const TEXTS = ["text/plain", "text/markdown", "application/json"];

/** How a file can be looked at. Drawings that may hold scripts are not shown. */
export function agentFilePreviewKind(mediaType: string): AgentFilePreviewKind {
  if (TABLES.includes(mediaType)) return "table";
  if (mediaType === "application/pdf") return "pdf";
  if (mediaType.startsWith("image/") && mediaType !== "image/svg+xml") return "image";
  return TEXTS.includes(mediaType) ? "text" : "none";
}

const ENDINGS: Readonly<Record<string, string>> = {
  pdf: "application/pdf",
  csv: "text/csv",
  xlsx: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
  gif: "image/gif",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  png: "image/png",
  webp: "image/webp",
};

/** What a picked file is: as the system says, or by its ending (some systems call a CSV file a sheet of another maker). */
export function mediaTypeOfFile({ name, type }: Pick<File, "name" | "type">): string {
  const isAccepted = (AGENT_FILE_MEDIA_TYPES as readonly string[]).includes(type);
  return isAccepted ? type : (ENDINGS[name.split(".").at(-1)?.toLowerCase() ?? ""] ?? type);
}

export const AGENT_FILE_PICKER_TYPES = [
  ...AGENT_FILE_MEDIA_TYPES,
  ...Object.keys(ENDINGS).map((ending) => `.${ending}`),
].join(",");

/** What the desktop's host can send at once. */
const DESKTOP_MAX_BYTES = 26_214_400;

export type AgentFileProblem = "type" | "empty" | "tooLarge";

/** Why a picked file cannot be sent, before anything is asked of the platform. */
export function agentFileProblem(
  { mediaType, size }: { mediaType: string; size: number },
  isDesktop: boolean,
): AgentFileProblem | undefined {
  if (!(AGENT_FILE_MEDIA_TYPES as readonly string[]).includes(mediaType)) return "type";
  if (size === 0) return "empty";
  return size > (isDesktop ? DESKTOP_MAX_BYTES : AGENT_FILE_MAX_BYTES) ? "tooLarge" : undefined;
}
