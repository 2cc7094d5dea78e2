/*
 * Lists the papers of a note, downloads them and uploads new PDFs. An upload runs in two steps:
 * `choose` records the kind and opens a hidden file input, then the input's change handler checks
 * the file and starts the request. For an accompanying document on a note that is no longer a
 * draft, `choose` first insists on a reason, which stays in state until an upload succeeds. The
 * parent owns the attachments and reloads them on `onChanged`.
 */
import { FileText, Upload } from "lucide-react";
import { useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { useUnsavedChanges } from "#app/runtime/records";
import { openDocumentDownload } from "#app/transport-documents";
import {
  type Consignment,
  type ConsignmentAttachment,
  ConsignmentAttachmentKind,
  ConsignmentFormat,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { useTranslations } from "#ui/environment";
import { StandardTextarea } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { ConsignmentFailure } from "../components/consignment-dialog";
import type { ConsignmentClient } from "../data/consignment-clients";
import { isSuitableNoteDocument, type NoteDocument, papersOf, uploadNoteDocument } from "../data/upload-note-document";

const { DRAFT, AWAITING_SENDER, ISSUED } = ConsignmentStatus;
const { ACCOMPANYING_DOCUMENT, EXECUTED_PAPER_SCAN } = ConsignmentAttachmentKind;
const MAX_REASON_LENGTH = 2000;

/**
 * `canEdit` governs adding and scanning only; papers already held stay listed and downloadable
 * without it.
 */
type NoteDocumentsProps = {
  client: ConsignmentClient;
  note: Consignment;
  attachments: readonly ConsignmentAttachment[];
  canEdit: boolean;
  onChanged: () => void;
  onFailed: (error: unknown) => unknown;
};

/** Papers that go with a note, and the scan of one that was signed on paper. */
export function NoteDocuments({ client, note, attachments, canEdit, onChanged, onFailed }: NoteDocumentsProps) {
  const t = useTranslations("consignments");
  const chooser = useRef<HTMLInputElement>(null);
  const reasonField = useRef<HTMLTextAreaElement>(null);
  // Set before the file input opens and read when a file has been picked. It also decides which of
  // the two buttons shows the spinner.
  const [kind, setKind] = useState(ACCOMPANYING_DOCUMENT);
  const [reason, setReason] = useState("");
  const [isReasonMissing, setReasonMissing] = useState(false);
  const [isUnsuitable, setUnsuitable] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const shown = papersOf(note, attachments);
  const upload = useChange({
    // The revision id travels with the file, so the upload is tied to the revision that was
    // current when the file was picked, even if the note is reloaded meanwhile.
    send: (document: NoteDocument & { revisionId: string | undefined }, attempt): Promise<unknown> =>
      uploadNoteDocument(client, note, document, attempt),
    ifUnanswered: {
      // Reads the files the note has on the server now, against those in `held`, to find out about
      // an upload that got no answer. Attachments without a file vanish, because `flatMap`
      // flattens the empty array to nothing.
      async newIn() {
        const { consignment, attachments: held } = await client.getConsignment({ consignmentId: note.id });
        return consignment ? papersOf(consignment, held).flatMap(({ file }) => file ?? []) : [];
      },
      held: () => shown.flatMap(({ file }) => file ?? []),
      // Matches by name alone: with `a.pdf` held and `b.pdf` being sent, a listed `b.pdf` is taken
      // for this upload.
      isIt: ({ fileName }, { file }) => fileName === file.name,
    },
    onSuccess() {
      // Cleared on success only, so a failed upload keeps the reason for the next try.
      setReason("");
      setAsking(false);
      onChanged();
    },
    onError: onFailed,
  });
  // A reason that has been typed but not sent counts as unsaved work.
  useUnsavedChanges(reason.trim() !== "", upload.isPending);
  const download = useChange({
    // The link is requested at the click, not when the list renders. The fallback name uses `||`
    // so that it also replaces an empty file name.
    send: async ({ file }: ConsignmentAttachment) => {
      const request = { consignmentId: note.id, attachmentId: file?.id ?? "" };
      const { url } = await client.downloadConsignmentAttachment(request);
      openDocumentDownload(url, file?.fileName || "document.pdf");
    },
    ifUnanswered: "again",
  });

  const isDraft = note.state === DRAFT;
  const mayAdd = canEdit && [DRAFT, AWAITING_SENDER, ISSUED].includes(note.state);
  // A scan is offered only for an issued paper note, whereas accompanying documents may be added
  // in any of the three states above.
  const mayScan = canEdit && note.mode === ConsignmentFormat.PAPER && note.state === ISSUED;
  // Has to stay below the hooks, since React needs the same hooks to run on every render.
  if (shown.length === 0 && !mayAdd && !mayScan) return null;

  // Clears what the previous attempt left on screen, then either asks for the reason or opens the
  // file input. On an issued note the first click shows the field and stops; after a reason is
  // typed, the next click opens the input. Scans and drafts skip the question.
  function choose(wanted: ConsignmentAttachmentKind) {
    setUnsuitable(false);
    upload.reset();
    if (wanted === ACCOMPANYING_DOCUMENT && !isDraft) {
      // The reason is asked for once somebody wants to add something.
      setAsking(true);
      setReasonMissing(!reason.trim());
      if (!reason.trim()) {
        // The text field is mounted only once `isAsking` has been rendered, so its ref may still
        // be empty here; waiting for the next frame lets the focus land.
        requestAnimationFrame(() => reasonField.current?.focus());
        return;
      }
    }
    setKind(wanted);
    chooser.current?.click();
  }

  return (
    <div className="flex flex-col gap-2 text-sm [--st-border-radius:8px] [--st-font-size:14px]">
      <ul className="flex flex-col gap-1 empty:hidden">
        {shown.map((attachment) => {
          const { file } = attachment;
          // Compares the attachment object itself, so only the row that was clicked shows a
          // spinner, while all download buttons are disabled.
          const isRunning = download.isPending && download.variables === attachment;
          return (
            <li key={file?.id} className="flex items-center gap-2">
              <FileText aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
              <span className="min-w-0 flex-1 truncate">{file?.fileName}</span>
              {attachment.archiveState === DocumentRenderStatus.FINAL ? (
                <Button
                  variant="ghost"
                  size="chat"
                  disabled={download.isPending}
                  aria-label={`${t("pdf")}: ${file?.fileName}`}
                  onClick={() => download.mutate(attachment)}
                >
                  {isRunning && <Spinner className="size-4" />}
                  {t("pdf")}
                </Button>
              ) : (
                <Spinner role="status" aria-label={t("pdfPreparing")} className="size-4" />
              )}
            </li>
          );
        })}
      </ul>
      {isAsking && !isDraft && mayAdd && (
        <StandardTextarea
          ref={reasonField}
          label={t("amendReason")}
          helperText={t("amendNotice")}
          errorText={isReasonMissing ? t("required") : undefined}
          minRows={2}
          maxLength={MAX_REASON_LENGTH}
          disabled={upload.isPending}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
        />
      )}
      <input
        ref={chooser}
        type="file"
        accept="application/pdf,.pdf"
        hidden
        onChange={({ target }) => {
          // Must be read before the value is cleared, because clearing also empties the input's
          // file list.
          const file = target.files?.[0];
          // The same file can be chosen again.
          target.value = "";
          if (!file) return;
          const isSuitable = isSuitableNoteDocument(file);
          // Set for suitable files too, which removes the message left by an earlier wrong choice.
          setUnsuitable(!isSuitable);
          const amendmentReason = isDraft ? "" : reason.trim();
          const revisionId = note.currentRevision?.id;
          if (isSuitable) upload.mutate({ file, kind, amendmentReason, revisionId });
        }}
      />
      <div className="flex flex-wrap gap-2 empty:hidden">
        {mayAdd && (
          <Button
            variant="outline"
            size="chat"
            disabled={upload.isPending}
            onClick={() => choose(ACCOMPANYING_DOCUMENT)}
          >
            {upload.isPending && kind === ACCOMPANYING_DOCUMENT ? (
              <Spinner className="size-4" />
            ) : (
              <Upload aria-hidden="true" />
            )}
            {t("addDocument")}
          </Button>
        )}
        {mayScan && (
          <Button variant="outline" size="chat" disabled={upload.isPending} onClick={() => choose(EXECUTED_PAPER_SCAN)}>
            {upload.isPending && kind === EXECUTED_PAPER_SCAN ? (
              <Spinner className="size-4" />
            ) : (
              <Upload aria-hidden="true" />
            )}
            {t("uploadScan")}
          </Button>
        )}
      </div>
      {isUnsuitable && (
        <p role="alert" className="text-destructive">
          {t("pdfOnly")}
        </p>
      )}
      <ConsignmentFailure error={upload.error ?? download.error} />
    </div>
  );
}
