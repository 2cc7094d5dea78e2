/*
 * Shows the items of a context large in a dialog, pages through them and exports the signed notes
 * among them. The parent owns the context and the index: a context opens the dialog, undefined
 * closes it, and paging only reports the next index. The view itself keeps the opened document and
 * the state of the export. Failed pictures and failed exports both reach the parent through
 * `onPreviewError`.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { ChevronLeft, ChevronRight, Download, FileText } from "lucide-react";
import { useState } from "react";
import { formatOrderReference } from "#app/orders";
import { DocumentPreview, type PreviewedDocument, saveFile } from "#app/transport-documents";
import { ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { arrowStep, Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogTitle } from "#ui/overlays";
import { plainContentType } from "../data/use-artifact-picture";
import { sanitizeFileNamePart } from "../rules/file-name";
import type { PodMediaItem } from "../rules/media-review";
import { isPicture, ProofOfDeliveryArtifactPreview } from "./artifact-preview";

/** What is looked at, and where it comes from. */
export type MediaLightboxContext = {
  title: string;
  /**
   * Everything that can be paged through; `index` counts within this list.
   */
  items: readonly PodMediaItem[];
  /**
   * Goes into the reference and the file name of the saved PDF.
   */
  orderId: string;
  address?: string | undefined;
  /**
   * A finished text, shown below the title and handed to the PDF as it is.
   */
  captured?: string | undefined;
};

type MediaLightboxProps = {
  /**
   * Undefined closes the dialog.
   */
  context: MediaLightboxContext | undefined;
  index: number;
  onIndexChange: (index: number) => void;
  onClose: () => void;
  formatTimestamp: (time: Timestamp | undefined) => string;
  onPreviewError?: (() => void) | undefined;
};

/** Shows the pictures of a stop large, one after the other, and saves its signed notes as one document. */
export function MediaLightbox({ context, onClose, ...view }: MediaLightboxProps) {
  // The picture stays while the dialog closes.
  const [shown, setShown] = useState(context);
  // Setting state during render makes React start over before it draws the dialog, so an old
  // picture never flashes up. The comparison is by identity: a new object from the parent is taken
  // over once, and the second pass finds it equal. Undefined is skipped, which is what keeps the
  // last content.
  if (context && context !== shown) setShown(context);
  return (
    <Dialog open={context !== undefined} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="h-[calc(100dvh-4rem)] w-[calc(100vw-4rem)] max-w-5xl">
        {shown && <LightboxView {...view} context={shown} />}
      </DialogContent>
    </Dialog>
  );
}

type LightboxViewProps = Omit<MediaLightboxProps, "context" | "onClose"> & { context: MediaLightboxContext };

function LightboxView({ context, index, onIndexChange, formatTimestamp, onPreviewError }: LightboxViewProps) {
  const t = useTranslations("proofReview");
  const [document, setDocument] = useState<PreviewedDocument | null>(null);
  const { title, items, address, captured } = context;
  // The list may have become shorter than the index: index 4 with 3 items shows the last one, at
  // 2. An empty list gives -1 and so no item.
  const position = Math.min(index, items.length - 1);
  const item = items[position];
  // Taken from the whole list, so the notes can be saved while a photo is on show.
  const notes = items.filter(({ kind }) => kind === ProofOfDeliveryArtifactKind.SIGNED_DELIVERY_NOTE);
  const exporter = useNoteExport(context, notes, onPreviewError);
  // Adding the length before the remainder keeps a step back from 0 valid: with 3 items, -1
  // becomes 2, and a step on from 2 becomes 0.
  const show = (next: number) => onIndexChange((next + items.length) % items.length);
  // Stands below the hooks so that their order holds for an empty list too.
  if (!item) return null;

  // The key on the preview gives each item a fresh component, so the failure and the measured size
  // of one picture don't carry over to the next. Items that are no pictures show a placeholder
  // here and get a button that opens them as a document.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys turn pages wherever the focus is.
    <div
      className="flex min-h-0 flex-1 flex-col gap-3"
      onKeyDown={(event) => {
        // Keys for which `arrowStep` gives no step are left alone.
        const step = arrowStep(event);
        if (step) show(position + step);
      }}
    >
      <div className="flex flex-col gap-1 pe-8">
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{joinFacts([address, captured]) || item.caption}</DialogDescription>
      </div>
      <div className="flex min-h-0 flex-1 items-center justify-center rounded-lg bg-trovela-surface p-2">
        <ProofOfDeliveryArtifactPreview
          key={item.artifactId}
          artifact={item}
          size="large"
          fallbackLabel={isPicture(item) ? item.caption : item.alt}
          onPreviewError={onPreviewError}
        />
      </div>
      <div className="flex flex-wrap items-center gap-2 text-sm">
        <p aria-live="polite" className="min-w-40 flex-1">
          <span className="font-medium">{item.caption}</span>
          <span className="text-trovela-grey">
            {[formatTimestamp(item.capturedAt), t("position", { current: position + 1, total: items.length })]
              .filter(Boolean)
              .map((text) => ` · ${text}`)}
          </span>
        </p>
        {!isPicture(item) && (
          <Button
            variant="outline"
            size="chat"
            onClick={() =>
              setDocument({
                title: item.caption,
                fileName: item.alt,
                kind: plainContentType(item.contentType) === "application/pdf" ? "pdf" : "image",
                sourceUrl: item.downloadUrl,
              })
            }
          >
            <FileText aria-hidden="true" />
            {t("openDocument")}
          </Button>
        )}
        {notes.length > 0 && (
          <Button variant="outline" size="chat" disabled={exporter.state === "pending"} onClick={exporter.run}>
            {exporter.state === "pending" ? <Spinner className="size-4" /> : <Download aria-hidden="true" />}
            {t("saveNotes")}
          </Button>
        )}
        {items.length > 1 && (
          <>
            <Button variant="outline" size="chat" aria-label={t("previous")} onClick={() => show(position - 1)}>
              <ChevronLeft aria-hidden="true" />
            </Button>
            <Button variant="outline" size="chat" aria-label={t("next")} onClick={() => show(position + 1)}>
              <ChevronRight aria-hidden="true" />
            </Button>
          </>
        )}
      </div>
      {exporter.state === "failed" && (
        <p role="alert" className="text-destructive text-sm">
          {t("saveNotesFailed")}
        </p>
      )}
      <DocumentPreview document={document} onClose={() => setDocument(null)} />
    </div>
  );
}

/** Saves the signed notes of a stop as one PDF. */
function useNoteExport(
  { orderId, address, captured }: MediaLightboxContext,
  notes: readonly PodMediaItem[],
  onPreviewError: (() => void) | undefined,
) {
  const t = useTranslations("orderSheet");
  const [state, setState] = useState<"idle" | "pending" | "failed">("idle");
  const run = async () => {
    // A second run during the first would save the file twice.
    if (state === "pending") return;
    setState("pending");
    try {
      // Loads the PDF code only when somebody exports. It stands inside the `try`, so a failed
      // download of that code shows the same message as a failed export.
      const { buildSignedDeliveryNotePdf } = await import("../data/signed-delivery-note-pdf");
      const reference = orderId && `${t("orderId.label")} ${formatOrderReference(orderId)}`;
      // Parts that are missing drop out together with their separator: without an address, the
      // reference and the time stand next to each other.
      const file = await buildSignedDeliveryNotePdf(notes, [reference, address, captured].filter(Boolean).join(" · "));
      // Falls back to "order" if nothing of the id is left after cleaning.
      const name = { orderId: sanitizeFileNamePart(orderId) || "order" };
      saveFile(file, t("proofOfDelivery.lightbox.exportPdfFileName", name));
      setState("idle");
    } catch {
      // Any state but "pending" enables the button again, so the export can be repeated, and a new
      // run takes the message away.
      setState("failed");
      onPreviewError?.();
    }
  };
  return { state, run };
}
