/*
 * Shows one file of a chat under a header with download, resize and close buttons, and picks the
 * body by the preview kind. Plain files are loaded as bytes and drawn as a document, an image or
 * text; tables come as a parsed preview whose cells can be edited. The edits belong to the caller:
 * the table reads them from props and hands back a whole new list. Saving sends them to make a
 * copy, which is reported through onSaved together with the edits it holds.
 */
import { useQuery } from "@tanstack/react-query";
import { Download, Maximize2, Minimize2, X } from "lucide-react";
import { type ReactNode, type Ref, useState } from "react";
import { useChange } from "#app/runtime/changes";
import type { AgentCellEdit, AgentFileRecord } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { DocumentViewer } from "#ui/media";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { AgentHeaderButton } from "../surfaces/agent-header";
import { AGENT_FILE_LOAD_ERROR_KEYS, AGENT_FILE_SAVE_ERROR_KEYS, agentFileErrorKind } from "./agent-file-errors";
import { type AgentOpenFile, agentFilePreviewKind } from "./agent-files";
import { AgentSheet } from "./agent-sheet";
import { downloadAgentFile, fetchAgentFilePreview, saveAgentFileEdits, useAgentFileBytes } from "./agent-thread-files";

/** A longer text is to be downloaded. */
const MAX_TEXT_BYTES = 524_288;

/** A copy, and the changes that are in it. */
export type SavedAgentFile = {
  /**
   * The record of the new copy; sourceFileId below is the file that was edited.
   */
  file: AgentFileRecord;
  /**
   * The edits as they were sent, so the caller can tell what the copy already contains.
   */
  edits: readonly AgentCellEdit[];
  sourceFileId: string;
  threadId: string;
};

type AgentFileViewerProps = {
  file: AgentOpenFile;
  threadId: string;
  /**
   * One list for all sheets of the file; each entry carries the name of its sheet.
   */
  edits: readonly AgentCellEdit[];
  onEditsChange: (edits: readonly AgentCellEdit[]) => void;
  onSaved: (saved: SavedAgentFile) => void;
  onClose: () => void;
  /**
   * Any text here disables saving and is shown to the user; undefined allows it. Resetting the
   * edits stays possible.
   */
  saveBlockedReason: string | undefined;
  closeRef?: Ref<HTMLButtonElement>;
  expanded?: boolean;
  onToggleExpanded?: () => void;
};

/** A file of the chat, to look at; tables can be put right. */
export function AgentFileViewer(props: AgentFileViewerProps) {
  const { file, threadId, onClose, closeRef, expanded, onToggleExpanded } = props;
  const t = useTranslations("fleetDispatch.aiAgent");
  const kind = agentFilePreviewKind(file.mediaType);
  // Works for every kind, so a file without a preview can still be fetched. A failure is caught
  // here and shown as a toast, as nobody waits for the promise.
  const download = () => void downloadAgentFile(threadId, file).catch(() => toast.error(t("files.downloadFailed")));
  // Both bodies are keyed by file id, so switching files resets the chosen sheet and the state of
  // a save instead of carrying them over.
  return (
    <div className="flex h-full min-h-0 flex-col bg-white">
      <header className="flex items-center gap-1 border-trovela-creme border-b py-2 ps-4 pe-2">
        <h2 title={file.filename} className="min-w-0 flex-1 truncate font-semibold text-sm">
          {file.filename}
        </h2>
        <AgentHeaderButton
          icon={Download}
          label={t("files.download", { filename: file.filename })}
          onClick={download}
        />
        {onToggleExpanded && (
          <AgentHeaderButton
            icon={expanded ? Minimize2 : Maximize2}
            label={t(expanded ? "viewer.shrink" : "viewer.grow")}
            onClick={onToggleExpanded}
          />
        )}
        <AgentHeaderButton ref={closeRef} icon={X} label={t("viewer.close")} onClick={onClose} />
      </header>
      {kind === "table" ? (
        <TableFile key={file.fileId} {...props} />
      ) : kind === "none" ? (
        <AgentStatusNotice>{t("viewer.noPreview")}</AgentStatusNotice>
      ) : (
        <PlainFile key={file.fileId} file={file} threadId={threadId} kind={kind} />
      )}
    </div>
  );
}

/** In the place of a file that is not there yet, or cannot be shown. */
export function AgentStatusNotice({ children }: { children: ReactNode }) {
  return (
    <div
      role="status"
      className="flex min-h-0 flex-1 flex-col items-center justify-center gap-3 p-8 text-center text-sm text-trovela-grey"
    >
      {children}
    </div>
  );
}

type FileFailureProps = { error: unknown; onRetry: () => unknown };

function FileFailure({ error, onRetry }: FileFailureProps) {
  const t = useTranslations("fleetDispatch.aiAgent");
  const kind = agentFileErrorKind(error);
  const message = t(AGENT_FILE_LOAD_ERROR_KEYS[kind]);
  // The other kinds have a definite cause that the message names, so only the general failure
  // offers a retry.
  if (kind !== "loadFailed") return <AgentStatusNotice>{message}</AgentStatusNotice>;
  return <LoadFailure message={message} onRetry={onRetry} className="m-auto" />;
}

type PlainFileProps = Pick<AgentFileViewerProps, "file" | "threadId"> & { kind: "pdf" | "image" | "text" };

function PlainFile({ file, threadId, kind }: PlainFileProps) {
  const t = useTranslations("fleetDispatch.aiAgent.viewer");
  // An unknown size counts as 0 here and passes. Such a text is loaded first and then measured by
  // its blob in the second check below. A listed size of 600,000 is over 524,288 and is turned
  // away at once.
  const isTooLarge = kind === "text" && (file.sizeBytes ?? 0) > MAX_TEXT_BYTES;
  const { blob, url, error, refetch } = useAgentFileBytes(threadId, file, !isTooLarge);
  const text = useQuery({
    queryKey: ["dispatch-agent-file-text", threadId, file.fileId],
    // React Query treats undefined as an error, hence the fallback to a string.
    queryFn: () => blob?.text() ?? "",
    enabled: kind === "text" && blob !== undefined && blob.size <= MAX_TEXT_BYTES,
    gcTime: 0,
  });
  // Comes before the test for a missing blob; otherwise a text that is too long to load would show
  // the loading notice without end.
  if (isTooLarge || (kind === "text" && blob && blob.size > MAX_TEXT_BYTES)) {
    return <AgentStatusNotice>{t("tooLarge")}</AgentStatusNotice>;
  }
  if (error) return <FileFailure error={error} onRetry={refetch} />;
  // Until the blob has been read as text there is a short moment in which text.data is undefined
  // and the pre element stays empty.
  if (!blob || !url) return <AgentStatusNotice>{t("loading")}</AgentStatusNotice>;
  if (kind === "pdf") return <DocumentViewer file={blob} title={file.filename} className="min-h-0 flex-1" />;
  if (kind === "text") {
    return (
      <pre className="thin-scrollbar wrap-anywhere min-h-0 flex-1 overflow-auto whitespace-pre-wrap p-4 text-sm">
        {text.data}
      </pre>
    );
  }
  // Only images get this far, as the kind type allows nothing else.
  return (
    <div className="thin-scrollbar flex min-h-0 flex-1 overflow-auto p-4">
      <img src={url} alt={file.filename} className="m-auto max-w-full" />
    </div>
  );
}

function TableFile({ file, threadId, edits, onEditsChange, onSaved, saveBlockedReason }: AgentFileViewerProps) {
  const t = useTranslations("fleetDispatch.aiAgent");
  // An index and not a name, so it starts at the first sheet before the data is there.
  const [sheetIndex, setSheetIndex] = useState(0);
  const { data, error, refetch } = useQuery({
    queryKey: ["dispatch-agent-file-preview", threadId, file.fileId],
    // The signal lets React Query abort the request when the result is no longer wanted. With an
    // endless staleTime the preview is not loaded again in the background, which keeps the
    // original cell texts steady under the user's edits.
    queryFn: ({ signal }) => fetchAgentFilePreview(threadId, file.fileId, signal),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    meta: { silent: true },
  });
  // Here sent is the list given to mutate(), and onSuccess receives that same list and not the
  // edits prop of a later render.
  const save = useChange({
    send: (sent: readonly AgentCellEdit[], requestId) => saveAgentFileEdits(threadId, file.fileId, sent, requestId),
    // A copy that nobody has heard of shows nowhere.
    ifUnanswered: "again",
    onSuccess: (copy, sent) => onSaved({ file: copy, edits: sent, sourceFileId: file.fileId, threadId }),
  });
  // Errors are tested before missing data, because a failed first load has no data either and
  // would look as if it were still loading.
  if (error) return <FileFailure error={error} onRetry={refetch} />;
  if (!data) return <AgentStatusNotice>{t("viewer.loading")}</AgentStatusNotice>;
  const { sheets, dropsOnSave } = data.table;
  // Falls back to the first sheet if the index points past the end. With no sheets at all the
  // result is undefined, which the next line treats like a sheet without rows.
  const sheet = sheets[sheetIndex] ?? sheets[0];
  if (!sheet || sheet.rows.length === 0) return <AgentStatusNotice>{t("viewer.emptyTable")}</AgentStatusNotice>;

  // The sheet buttons appear only when there is a choice. The footer depends on the edits of the
  // whole file, so it stays in view, with its full count, when another sheet without changes is
  // shown. A reason that blocks saving takes the place of an earlier save error.
  return (
    <>
      {sheets.length > 1 && (
        <div className="flex gap-1 border-trovela-creme border-b px-2 py-1.5">
          {sheets.map(({ name }, at) => (
            <button
              key={name}
              type="button"
              aria-pressed={sheet.name === name}
              onClick={() => setSheetIndex(at)}
              className="rounded-md px-2.5 py-1 text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue aria-pressed:bg-trovela-creme aria-pressed:font-medium"
            >
              {name}
            </button>
          ))}
        </div>
      )}
      {/* What is typed during saving would be missing in the copy. */}
      <div inert={save.isPending} className="thin-scrollbar min-h-0 flex-1 overflow-auto">
        <AgentSheet key={sheet.name} sheet={sheet} edits={edits} onEditsChange={onEditsChange} />
        {sheet.truncated && (
          <p className="p-3 text-sm text-trovela-grey">{t("viewer.truncated", { count: sheet.rows.length })}</p>
        )}
      </div>
      {edits.length > 0 && (
        <footer className="flex flex-col gap-2 border-trovela-creme border-t p-3 text-sm">
          <p className={cn(!dropsOnSave && "hidden", "text-trovela-grey text-xs")}>{t("viewer.dropsOnSave")}</p>
          <p role="alert" className="text-destructive empty:hidden">
            {saveBlockedReason ?? (save.error && t(AGENT_FILE_SAVE_ERROR_KEYS[agentFileErrorKind(save.error)]))}
          </p>
          <div className="flex items-center gap-2">
            <span className="flex-1 text-trovela-grey">{t("viewer.unsaved", { count: edits.length })}</span>
            <Button size="chat" variant="outline" disabled={save.isPending} onClick={() => onEditsChange([])}>
              {t("viewer.reset")}
            </Button>
            <Button
              size="chat"
              disabled={save.isPending || saveBlockedReason !== undefined}
              onClick={() => save.mutate(edits)}
            >
              {t(save.isPending ? "viewer.saving" : "viewer.save")}
            </Button>
          </div>
        </footer>
      )}
    </>
  );
}
