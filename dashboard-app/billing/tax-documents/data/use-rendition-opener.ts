/*
 * Downloads one document file at a time and either feeds it to a preview or saves it. For a
 * readable format the preview opens empty and receives its address when the download answers;
 * other formats go straight to saving. The artifact id links the busy mark, the open preview and
 * the late answer to each other.
 */
import { useState } from "react";
import { useIsShown } from "#app/runtime";
import {
  type DocumentFormatName,
  documentFormatOf,
  isReadableFormat,
  type OrderDocumentDownload,
  type PreviewedDocument,
  saveDownload,
  useDocumentDownload,
} from "#app/transport-documents";

export type Rendition = {
  documentId: string;
  revisionId: string;
  artifactId: string;
  format: DocumentFormatName;
  canDownload: boolean;
  fileName: string;
};

export type RenditionOpener = ReturnType<typeof useRenditionOpener>;

/** Shows or saves one file of a document at a time. */
export function useRenditionOpener() {
  const { mutateAsync: download, isPending } = useDocumentDownload();
  const [busyId, setBusyId] = useState<string | null>(null);
  const [shown, setShown] = useState<(PreviewedDocument & { artifactId: string }) | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const isShown = useIsShown();

  function showFile(artifactId: string, { downloadUrl: sourceUrl, fileName }: OrderDocumentDownload): void {
    // Whoever has closed the preview meanwhile wants it closed.
    setShown((current) => {
      // A closed preview is null here and stays null; a preview of another file is left as it is.
      if (current?.artifactId !== artifactId) return current;
      const subtitle = current.subtitle || fileName;
      return { ...current, sourceUrl, subtitle, fileName: fileName || current.fileName };
    });
  }

  async function open(rendition: Rendition, names: { title: string; subtitle: string }): Promise<void> {
    const { artifactId, documentId, revisionId, format, canDownload, fileName } = rendition;
    const isPreview = isReadableFormat(format);
    // A second click during a download is ignored, not queued.
    if (!canDownload || isPending || busyId) return;
    setFailed(false);
    setBusyId(artifactId);
    // Shown at once, before there is a file.
    if (isPreview) setShown({ ...names, artifactId, fileName });
    try {
      const file = await download({ documentId, revisionId, format: documentFormatOf(format) });
      // Leaving here still runs the finally block, so the busy mark is cleared.
      if (!isShown()) return;
      if (isPreview) showFile(artifactId, file);
      else await saveDownload({ url: file.downloadUrl, fileName: file.fileName || fileName });
    } catch {
      // Closes the preview of the failed file but leaves one of a different artifact open.
      setShown((current) => (current?.artifactId === artifactId ? null : current));
      setFailed(true);
    } finally {
      setBusyId(null);
    }
  }

  return { open, busyId, hasFailed, preview: shown, closePreview: () => setShown(null) };
}
