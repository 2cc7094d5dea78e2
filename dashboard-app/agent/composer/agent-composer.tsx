/*
 * Renders the message field with its queued files, its menus and a send or stop button. Draft,
 * files and execution mode belong to the surface; only the drop highlight and the reference to the
 * hidden file input are kept here. Files that are chosen, pasted or dropped all pass through
 * queue, which hands them to the registry under the active thread. Enter and the send button both
 * end in onSend, and both are held back by canSend.
 */
import { ArrowUp, Square } from "lucide-react";
import { type ClipboardEvent, type DragEvent, type KeyboardEvent, type Ref, useRef, useState } from "react";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { AGENT_FILES_PER_TURN, AGENT_MESSAGE_MAX_LENGTH } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { AGENT_FILE_PICKER_TYPES } from "../files/agent-files";
import type { AgentSurface } from "../sessions/use-agent-surface";
import { AgentAddMenu } from "./agent-add-menu";
import { AgentModeMenu } from "./agent-mode-menu";
import { AgentQueuedFile } from "./agent-queued-file";

/**
 * onSend carries no text, because each change of the field has already been written to the surface
 * with setDraft.
 */
type AgentComposerProps = { surface: AgentSurface; onSend: () => void; ref?: Ref<HTMLTextAreaElement> | undefined };

/** Where the user writes to the agent. Enter sends, with Shift it begins a new line. */
export function AgentComposer({ surface, onSend, ref }: AgentComposerProps) {
  const t = useTranslations("fleetDispatch.aiAgent");
  const { registry, activeThreadId, composer, isResponding, canStop, session, preparingAttachments } = surface;
  const [isDropTarget, setDropTarget] = useState(false);
  const picker = useRef<HTMLInputElement>(null);
  // Without a platform, or without presigned transfers, attaching is off as a whole: the add menu
  // is hidden, and paste, drop and the shortcut are left to the browser.
  const canAttach = getOptionalDashboardPlatform()?.capabilities.presignedFileTransfers ?? false;
  // Files beyond the limit stay in the list and block sending until enough are removed; exactly
  // AGENT_FILES_PER_TURN files still pass.
  const hasTooMany = composer.files.length > AGENT_FILES_PER_TURN;
  // Only uploaded files count as content. Spaces plus one file that is not uploaded yet are empty,
  // while the same spaces plus an uploaded file can be sent.
  const isEmpty = !composer.draft.trim() && !composer.files.some(({ status }) => status === "uploaded");
  // The question would go out without its file.
  const hasFailedFile = composer.files.some(({ status }) => status === "failed");
  const canSend = !isResponding && !isEmpty && !hasTooMany && !hasFailedFile && !preparingAttachments;
  // One reason is shown at a time, and too many files comes first. An empty draft or a running
  // answer blocks sending too, but gives no text here.
  const obstacle = hasTooMany
    ? t("attachments.errors.tooMany")
    : hasFailedFile
      ? t("composer.failedFile")
      : preparingAttachments && t("composer.preparing");

  // Copies the FileList into an array, so what the registry receives does not depend on the input
  // it came from. A null or empty selection is ignored.
  const queue = (files: FileList | null) => {
    if (files && files.length > 0) registry.queueFiles(activeThreadId, [...files]);
  };
  // Serves both paste and drop. The highlight goes first, so it also disappears after a drop
  // without files. When there are no files the default action is kept, which lets pasted text
  // reach the field as usual.
  const take = (event: ClipboardEvent | DragEvent, files: FileList) => {
    setDropTarget(false);
    if (!canAttach || files.length === 0) return;
    event.preventDefault();
    queue(files);
  };
  const press = (event: KeyboardEvent) => {
    // While an input method is composing, Enter confirms the suggested word and must not send the
    // message.
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    // Prevented even when sending is blocked, so Enter without Shift then does nothing instead of
    // adding a line break.
    event.preventDefault();
    if (canSend) onSend();
  };
  // Sits on the wrapper, so the shortcut works from the field and from the buttons inside it, as
  // key events bubble up. Preventing the default keeps the browser's own Ctrl+U or Cmd+U command
  // from running.
  const pressAnywhere = (event: KeyboardEvent) => {
    if (event.key.toLowerCase() !== "u" || !(event.ctrlKey || event.metaKey) || !canAttach) return;
    event.preventDefault();
    picker.current?.click();
  };

  return (
    <div data-page-foot="" className="shrink-0 px-4 pt-2 pb-4">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: files can be dropped here, and chosen with the button. */}
      <div
        onDragOver={(event) => {
          // A browser permits a drop only where the default of dragover is prevented. Asking for
          // the "Files" type leaves dragged text to the field's normal handling.
          if (!canAttach || !event.dataTransfer.types.includes("Files")) return;
          event.preventDefault();
          setDropTarget(true);
        }}
        onDragLeave={() => setDropTarget(false)}
        onKeyDown={pressAnywhere}
        onDrop={(event) => take(event, event.dataTransfer.files)}
        className={cn(
          "flex flex-col gap-1 rounded-xl border-2 border-trovela-creme bg-white p-2 focus-within:border-trovela-navy",
          isDropTarget && "border-trovela-navy border-dashed",
        )}
      >
        {composer.files.length > 0 && (
          <ul className="flex flex-col gap-1.5 pb-1">
            {composer.files.map((file) => (
              <AgentQueuedFile
                key={file.id}
                file={file}
                onRetry={() => registry.retryFile(activeThreadId, file.id)}
                onRemove={() => registry.removeFile(activeThreadId, file.id)}
              />
            ))}
          </ul>
        )}
        <textarea
          ref={ref}
          value={composer.draft}
          rows={1}
          maxLength={AGENT_MESSAGE_MAX_LENGTH}
          aria-label={t("composer.label")}
          placeholder={t("composer.placeholder")}
          onChange={({ target }) => surface.setDraft(target.value)}
          onKeyDown={press}
          onPaste={(event) => take(event, event.clipboardData.files)}
          className={cn(
            "thin-scrollbar field-sizing-content max-h-40 min-h-9 resize-none bg-transparent px-2 py-1.5 text-sm",
            "leading-6 outline-none placeholder:text-trovela-grey",
          )}
        />
        <div className="flex items-center gap-1">
          {canAttach && (
            <AgentAddMenu organizationId={surface.organizationId} onAddFiles={() => picker.current?.click()} />
          )}
          {surface.canChooseExecutionMode && (
            <AgentModeMenu value={composer.executionMode} onChange={surface.setExecutionMode} disabled={isResponding} />
          )}
          <p role="status" className="min-w-0 flex-1 text-end text-trovela-grey text-xs">
            {obstacle}
          </p>
          {canStop ? (
            <Button
              size="chat"
              variant="outline"
              className="w-9 px-0"
              aria-label={t("composer.stop")}
              title={t("composer.stop")}
              onClick={() => session.chat.stop()}
            >
              <Square aria-hidden="true" className="size-3.5 fill-current" />
            </Button>
          ) : (
            <Button
              size="chat"
              className="w-9 px-0"
              aria-label={t("send")}
              title={t("send")}
              disabled={!canSend}
              onClick={onSend}
            >
              <ArrowUp aria-hidden="true" />
            </Button>
          )}
        </div>
        <input
          ref={picker}
          type="file"
          multiple
          hidden
          accept={AGENT_FILE_PICKER_TYPES}
          onChange={({ target }) => {
            // Has to run before the value is cleared, because clearing it also empties the input's
            // selection.
            queue(target.files);
            // The same file can be chosen once more.
            target.value = "";
          }}
        />
      </div>
    </div>
  );
}
