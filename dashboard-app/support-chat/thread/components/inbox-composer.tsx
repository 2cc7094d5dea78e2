/*
 * Renders the field for a message with its queue of attachments, and reports what the user does
 * through callbacks. Text, attachments and the sending flag belong to the caller; the only state
 * kept here is whether files are being dragged over the box. Pasted and dropped files go through
 * one function to onQueueFiles, while the control for choosing files comes from the caller. Queued
 * files are shown with their status and can be removed or tried again.
 */
import { FileText, RotateCcw, X } from "lucide-react";
import { type ClipboardEvent, type DragEvent, type KeyboardEvent, type ReactNode, type Ref, useState } from "react";
import type { ChatAttachmentQueueItem } from "#app/support-chat/attachments";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";

export type InboxComposerProps = {
  value: string;
  onChange: (text: string) => void;
  /**
   * Called by the button and by Enter. The key looks at neither isEmpty nor sending, so this can
   * run in both of those states.
   */
  onSend: () => void;
  onQueueFiles: (files: FileList) => void;
  onRemoveAttachment: (id: string) => void;
  onRetryAttachment: (id: string) => void;
  attachments: readonly ChatAttachmentQueueItem[];
  sending: boolean;
  sendError?: ReactNode;
  composerLabels: { placeholder: string; send: string };
  /**
   * Governs drop, paste, the shortcut and the attach control. Files already in the queue are shown
   * regardless.
   */
  attachmentsEnabled: boolean;
  textareaRef?: Ref<HTMLTextAreaElement>;
  /** Beside the text, or in a row of its own below it. */
  composerLayout?: "inline" | "stacked";
  /**
   * Called only while attachments are enabled, unlike writingAids, which are shown in either case.
   */
  renderAttachControl?: () => ReactNode;
  /** What else helps to write, also where files are off. */
  writingAids?: ReactNode;
  /** Runs for the keys that add a file. */
  attachShortcut?: () => void;
  className?: string | undefined;
};

/** The field to write in. Enter sends, with Shift it begins a new line. */
export function InboxComposer({
  value,
  onChange,
  onSend,
  onQueueFiles,
  onRemoveAttachment,
  onRetryAttachment,
  attachments,
  sending,
  sendError,
  composerLabels,
  attachmentsEnabled,
  textareaRef,
  composerLayout = "inline",
  renderAttachControl,
  writingAids,
  attachShortcut,
  className,
}: InboxComposerProps) {
  const t = useTranslations("inboxScreen.composer");
  const [isDropTarget, setDropTarget] = useState(false);
  // Two spaces and no file count as empty, two spaces and one file do not. The status is not
  // looked at, so a file that is uploading or has failed counts as well.
  const isEmpty = !value.trim() && attachments.length === 0;

  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // While an input method is composing, Enter confirms the suggested characters and must not
    // send half a word.
    if (event.nativeEvent.isComposing) return;
    if (event.key === "Enter" && !event.shiftKey) {
      // Keeps the line break out of the text that is being sent.
      event.preventDefault();
      onSend();
    }
    // Lower-cased because the key arrives as "U" with Caps Lock or Shift. With attachments off the
    // browser keeps its own use of the keys.
    if (event.key.toLowerCase() === "u" && (event.ctrlKey || event.metaKey) && attachmentsEnabled) {
      // Browsers have a use of their own for these keys, such as showing the page source with
      // Ctrl+U.
      event.preventDefault();
      attachShortcut?.();
    }
  };
  // Shared by paste and drop; both bring a FileList, which may be empty.
  const takeFiles = (event: ClipboardEvent | DragEvent, files: FileList) => {
    // Comes before the early return because a drop ends the drag without a dragleave, and the
    // highlight would otherwise stay.
    setDropTarget(false);
    // Returns before preventDefault, so pasted plain text, which carries no files, still lands in
    // the field in the usual way.
    if (!attachmentsEnabled || files.length === 0) return;
    event.preventDefault();
    onQueueFiles(files);
  };

  return (
    <div data-page-foot="" className={cn("shrink-0 px-6 pt-2 pb-5", className)}>
      {sendError && (
        <p role="alert" className="pb-2 text-destructive text-sm">
          {sendError}
        </p>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: files can be dropped here, and chosen with the button. */}
      <div
        onDragOver={(event) => {
          // The types are asked because the files themselves cannot be read until the drop.
          // Dragged text or links are left to the browser.
          if (!attachmentsEnabled || !event.dataTransfer.types.includes("Files")) return;
          // An element takes a drop only if its dragover is cancelled; without this, onDrop would
          // not run for the files.
          event.preventDefault();
          // Set again with each dragover, which brings the highlight back after a dragleave that
          // merely bubbled up from a child element.
          setDropTarget(true);
        }}
        onDragLeave={() => setDropTarget(false)}
        onDrop={(event) => takeFiles(event, event.dataTransfer.files)}
        className={cn(
          "rounded-xl border-2 border-[var(--scw-composer-border,var(--color-trovela-creme))] p-1",
          "bg-[var(--scw-composer,#fff)] focus-within:border-[var(--scw-composer-border-focus,#192338)]",
          isDropTarget && "border-trovela-navy border-dashed",
        )}
      >
        {isDropTarget && <p className="px-3 py-2 text-sm text-trovela-grey">{t("dropHere")}</p>}
        {attachments.length > 0 && (
          <ul ref={nextFocusRef} className="flex flex-wrap gap-2 p-2">
            {attachments.map((item) => (
              <QueuedAttachment
                key={item.id}
                item={item}
                onRemove={() => onRemoveAttachment(item.id)}
                onRetry={() => onRetryAttachment(item.id)}
              />
            ))}
          </ul>
        )}
        <div className={cn("flex items-end gap-1", composerLayout === "stacked" && "flex-wrap")}>
          {attachmentsEnabled && renderAttachControl?.()}
          {writingAids}
          <textarea
            ref={textareaRef}
            value={value}
            rows={1}
            // What is on its way does not change any more.
            readOnly={sending}
            aria-label={t("label")}
            placeholder={composerLabels.placeholder}
            onChange={({ target }) => onChange(target.value)}
            onKeyDown={press}
            onPaste={(event) => takeFiles(event, event.clipboardData.files)}
            className={cn(
              "thin-scrollbar field-sizing-content max-h-40 min-h-9 min-w-0 flex-1 resize-none bg-transparent px-2 py-1.5",
              "text-[15px] leading-6 outline-none placeholder:text-[var(--scw-placeholder,#5b616e)]",
              composerLayout === "stacked" && "order-first basis-full",
            )}
          />
          <Button size="chat" disabled={isEmpty || sending} aria-busy={sending} onClick={onSend}>
            {sending && <Spinner className="size-4" />}
            {composerLabels.send}
          </Button>
        </div>
      </div>
    </div>
  );
}

type QueuedAttachmentProps = { item: ChatAttachmentQueueItem; onRemove: () => void; onRetry: () => void };

/**
 * Shows one of three signs: a spinner during the upload, then the preview if there is one, else a
 * file icon. A failed item keeps its preview or icon, turns red and gains the retry button.
 * Removing is offered in every status, also in the middle of an upload.
 */
function QueuedAttachment({ item: { fileName, previewUrl, status }, onRemove, onRetry }: QueuedAttachmentProps) {
  const t = useTranslations("inboxScreen.composer");
  const hasFailed = status === "failed";
  const button = "rounded p-1 outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue";
  return (
    <li
      className={cn(
        "flex max-w-60 items-center gap-2 rounded-lg border bg-trovela-surface p-1.5 text-sm",
        hasFailed && "border-red-border bg-red-bg text-red-text",
      )}
    >
      {status === "uploading" ? (
        <Spinner className="mx-2 size-4" />
      ) : previewUrl ? (
        <img src={previewUrl} alt="" className="size-9 rounded object-cover" />
      ) : (
        <FileText aria-hidden="true" className="mx-1 size-4 shrink-0" />
      )}
      <span className="min-w-0 truncate">{fileName}</span>
      {hasFailed && (
        <button
          type="button"
          aria-label={t("retryAttachment", { name: fileName })}
          className={button}
          onClick={onRetry}
        >
          <RotateCcw aria-hidden="true" className="size-3.5" />
        </button>
      )}
      <button
        type="button"
        aria-label={t("removeAttachment", { name: fileName })}
        className={button}
        onClick={onRemove}
      >
        <X aria-hidden="true" className="size-3.5" />
      </button>
    </li>
  );
}
