import { useState } from "react";
import { downloadPresignedFile } from "#app/runtime";
import { DocumentPreviewDialog, type DocumentPreviewDialogProps } from "#ui/media";

/** A document that somebody wants to see. */
export type PreviewedDocument = Pick<
  DocumentPreviewDialogProps,
  "title" | "subtitle" | "fileName" | "kind" | "sourceUrl" | "sourceBlob"
>;

type DocumentPreviewProps = { document: PreviewedDocument | null; onClose: () => void };

/** Shows a document of the platform over the page while there is one to show. */
export function DocumentPreview({ document, onClose }: DocumentPreviewProps) {
  // It stays readable while its dialog closes.
  const [shown, setShown] = useState(document);
  if (document && document !== shown) setShown(document);
  if (!shown) return null;
  return (
    <DocumentPreviewDialog
      {...shown}
      open={document !== null}
      onOpenChange={(isOpen) => !isOpen && onClose()}
      download={downloadPresignedFile}
    />
  );
}
