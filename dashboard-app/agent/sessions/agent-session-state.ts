import type { AgentCellEdit, AgentExecutionMode, IntakeDraftEdit } from "#sdk/agent";
import type { AgentUploadErrorKey } from "../files/agent-file-errors";
import type { AgentOpenFile } from "../files/agent-files";

export type AgentComposerFile = {
  id: string;
  /** The picked file; missing for what already lies on the platform. */
  file?: File;
  fileId?: string;
  mediaType: string;
  name: string;
  size: number;
  status: "uploading" | "uploaded" | "failed";
  errorKey?: AgentUploadErrorKey;
};

/** What the user has begun to say in a chat. */
export type AgentComposer = {
  draft: string;
  executionMode: AgentExecutionMode;
  files: readonly AgentComposerFile[];
};

export const EMPTY_AGENT_COMPOSER: AgentComposer = Object.freeze({
  draft: "",
  executionMode: "ask",
  files: Object.freeze([]),
});

/** The file that is open beside a chat, and changes to its files that are not saved yet. */
export type AgentFileViewerState = {
  file?: AgentOpenFile;
  edits: Readonly<Record<string, readonly AgentCellEdit[]>>;
};

export type AgentRegistryState = {
  activeThreadId: string;
  composers: Readonly<Record<string, AgentComposer>>;
  viewers: Readonly<Record<string, AgentFileViewerState>>;
  draftEdits: Readonly<Record<string, Readonly<Record<string, IntakeDraftEdit>>>>;
  /** The orders that have been made of drafts, by draft. */
  createdOrderIds: Readonly<Record<string, string>>;
};

/** The record without one of its entries. */
export function without<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const { [key]: _, ...rest } = record;
  return rest;
}

export function newAgentThreadId(): string {
  const unique =
    typeof crypto === "undefined" || !crypto.randomUUID
      ? `${Date.now()}-${Math.random().toString(36).slice(2)}`
      : crypto.randomUUID();
  return `dispatch-ai-${unique}`;
}
