/*
 * Gives a chat's view the open file, its unsaved edits and the actions on them, all backed by the
 * registry's store. Opening, editing and closing go through the registry, so the edits outlast the
 * component. Saving makes a copy: it is queued in the composer, takes over edits made meanwhile
 * and replaces the source if that is still open. The hook itself keeps just the element that had
 * the focus.
 */
import { useRef } from "react";
import { useStore } from "zustand";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { AGENT_FILES_PER_TURN, type AgentCellEdit } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { SavedAgentFile } from "../files/agent-file-viewer";
import type { AgentOpenFile } from "../files/agent-files";
import type { AgentSessionRegistry } from "./agent-session-registry";

/**
 * One shared array, so that a view without edits gets the same reference on each render.
 */
const NO_EDITS: readonly AgentCellEdit[] = [];

export type AgentFileViewer = ReturnType<typeof useAgentFileViewer>;

/** The file that is open beside a chat, and its changes. They stay while the file is closed. */
export function useAgentFileViewer(threadId: string, registry: AgentSessionRegistry) {
  const t = useTranslations("fleetDispatch.aiAgent.viewer");
  const viewer = useStore(registry.store, (state) => state.viewers[threadId]);
  const queued = useStore(registry.store, (state) => state.composers[threadId]?.files.length ?? 0);
  const opener = useRef<HTMLElement | null>(null);
  const file = viewer?.file;
  const canTransfer = getOptionalDashboardPlatform()?.capabilities.presignedFileTransfers ?? false;

  return {
    file,
    edits: (file && viewer.edits[file.fileId]) ?? NO_EDITS,
    unsavedFileIds: Object.keys(viewer?.edits ?? {}),
    open: canTransfer
      ? (chosen: AgentOpenFile) => {
          // Noted before the viewer opens and can take the focus, so that closing can give it
          // back.
          const { activeElement } = document;
          opener.current = activeElement instanceof HTMLElement ? activeElement : null;
          registry.openFile(threadId, chosen);
        }
      : undefined,
    close() {
      registry.closeFile(threadId);
      // Waits for the next frame so the view can change first. The element may have left the page
      // by then, and in that case the focus is not moved.
      requestAnimationFrame(() => {
        if (opener.current?.isConnected) opener.current.focus();
      });
    },
    setEdits(edits: readonly AgentCellEdit[]) {
      if (file) registry.setFileEdits(threadId, file.fileId, edits);
    },
    /** A copy goes out with a message, and a message holds only so many files. */
    isSaveBlocked: queued >= AGENT_FILES_PER_TURN,
    // Works with the thread the save began in, which may not be the one shown now.
    saved({ file: copy, edits, sourceFileId, threadId: savedThreadId }: SavedAgentFile) {
      const { fileId, filename, mediaType, sizeBytes } = copy;
      // Read from the store, as the rendered value may be old by now, and before the next line
      // clears it. Edits are told apart by identity: if [a] was saved and [a, b] is held, [b]
      // moves to the copy.
      const held = registry.store.getState().viewers[savedThreadId]?.edits[sourceFileId] ?? NO_EDITS;
      registry.setFileEdits(savedThreadId, sourceFileId, []);
      // What was changed during the saving goes on in the copy.
      registry.setFileEdits(
        savedThreadId,
        fileId,
        held.filter((edit) => !edits.includes(edit)),
      );
      registry.queueStoredFile(savedThreadId, { fileId, mediaType, name: filename, size: sizeBytes ?? 0 });
      toast.success(t("saved"));
      // If the user has closed the file or opened another one meanwhile, the copy does not push
      // itself in front.
      if (registry.store.getState().viewers[savedThreadId]?.file?.fileId === sourceFileId) {
        registry.openFile(savedThreadId, { fileId, filename, mediaType, ...(sizeBytes && { sizeBytes }) });
      }
    },
  };
}
