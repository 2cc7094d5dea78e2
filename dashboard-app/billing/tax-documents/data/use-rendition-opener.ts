import { useEffect, useRef, useState } from "react";
import {
  type OrderDocumentDownload,
  type PreviewedDocument,
  saveDownload,
  useDocumentDownload,
} from "#app/transport-documents";
import type { DocumentFormat } from "#sdk/gen/documents/v1/documents_pb";

type Rendition = { documentId: string; revisionId: string; artifactId: string; canDownload: boolean; fileName: string };

type Opening = {
  rendition: Rendition;
  format: DocumentFormat;
  /** Shown at once, before there is a file; without one, the file is saved. */
  preview?: { title: string; subtitle: string };
};

/** Shows or saves one file of a document at a time. */
export function useRenditionOpener() {
  const { mutateAsync: download, isPending } = useDocumentDownload();
  const [busyId, setBusyId] = useState<string | null>(null);
  const [shown, setShown] = useState<(PreviewedDocument & { artifactId: string }) | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const isGone = useRef(false);
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  function showFile(artifactId: string, { downloadUrl: sourceUrl, fileName }: OrderDocumentDownload): void {
    // Whoever has closed the preview meanwhile wants it closed.
    setShown((current) => {
      if (current?.artifactId !== artifactId) return current;
      const subtitle = current.subtitle || fileName;
      return { ...current, sourceUrl, subtitle, fileName: fileName || current.fileName };
    });
  }

  async function open({ rendition, format, preview }: Opening): Promise<void> {
    const { artifactId, documentId, revisionId, canDownload, fileName } = rendition;
    if (!canDownload || isPending || busyId) return;
    setFailed(false);
    setBusyId(artifactId);
    if (preview) setShown({ ...preview, artifactId, fileName });
    try {
      const file = await download({ documentId, revisionId, format });
      if (isGone.current) return;
      if (preview) showFile(artifactId, file);
      else await saveDownload({ url: file.downloadUrl, fileName: file.fileName || fileName });
    } catch {
      setShown((current) => (current?.artifactId === artifactId ? null : current));
      setFailed(true);
    } finally {
      setBusyId(null);
    }
  }

  return { open, busyId, hasFailed, preview: shown, closePreview: () => setShown(null) };
}
