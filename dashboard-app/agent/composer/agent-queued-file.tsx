/*
 * Renders one row of the attachment list: a spinner while the upload runs, otherwise an icon for
 * the media type, then the name, an error text and the buttons. The row keeps no state of its own;
 * status and error key arrive with the file, and presses go back through the two callbacks. Retry
 * shows for a failed file whose error is not among the final ones, while remove stays in every
 * status.
 */
import { RotateCcw, X } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import { AgentFileIcon } from "../files/agent-file-chip";
import type { AgentComposerFile } from "../sessions/agent-session-state";
import { agentIconButton } from "../surfaces/agent-header";

type AgentQueuedFileProps = { file: AgentComposerFile; onRetry: () => void; onRemove: () => void };

/** What another attempt cannot change. */
const FINAL_PROBLEMS = ["type", "empty", "tooLarge", "blocked", "threadLimit"];

/** A file that goes out with the next message. */
export function AgentQueuedFile({
  file: { name, mediaType, status, errorKey },
  onRetry,
  onRemove,
}: AgentQueuedFileProps) {
  const t = useTranslations("fleetDispatch.aiAgent.attachments");
  // The error text depends on errorKey alone, not on this flag. A failed file without a key is
  // looked up as "", which is not in the final list, so it can be retried.
  const hasFailed = status === "failed";
  const button = cn(agentIconButton, "size-7");
  return (
    <li
      className={cn(
        "flex items-center gap-2 rounded-lg border border-trovela-creme bg-trovela-surface py-1 ps-2.5 pe-1 text-sm",
        hasFailed && "border-red-border bg-red-surface",
      )}
    >
      {status === "uploading" ? <Spinner className="size-4" /> : <AgentFileIcon mediaType={mediaType} />}
      <span className="min-w-0 flex-1">
        <span className="block truncate">{name}</span>
        {errorKey && (
          <span role="alert" className="block text-red-text text-xs">
            {t(`errors.${errorKey}`)}
          </span>
        )}
      </span>
      {hasFailed && !FINAL_PROBLEMS.includes(errorKey ?? "") && (
        <button type="button" aria-label={t("retry", { name })} onClick={onRetry} className={button}>
          <RotateCcw aria-hidden="true" className="size-3.5" />
        </button>
      )}
      <button type="button" aria-label={t("remove", { name })} onClick={onRemove} className={button}>
        <X aria-hidden="true" className="size-3.5" />
      </button>
    </li>
  );
}
