/*
 * Gets the document's blob, either handed in or downloaded, and gives it to the viewer dialog
 * under an object URL. One effect owns that URL and the running download, and ends both when the
 * dialog closes, the source changes or a retry begins. Saving and sharing work on the same blob
 * that is shown, so neither fetches it again.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  type DocumentKind,
  DocumentViewerDialog,
  type DocumentViewerLabels,
  type ViewedDocument,
} from "./document-viewer-dialog";

export type DocumentPreviewDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  subtitle?: string | undefined;
  /** The name under which it is saved and shared. */
  fileName: string;
  kind?: DocumentKind;
  /** Where the platform hands it out. */
  sourceUrl?: string | undefined;
  /** The file itself, when it is already here. */
  sourceBlob?: Blob | undefined;
  initialPage?: number;
  /** Fetches a file of the platform. */
  download: (url: string, options: { signal: AbortSignal }) => Promise<Blob>;
};

/** Storage may know a PDF only as bytes. */
const withType = (blob: Blob, kind: DocumentKind) =>
  kind === "pdf" && blob.type !== "application/pdf" ? new Blob([blob], { type: "application/pdf" }) : blob;

function useViewerLabels(): DocumentViewerLabels {
  const t = useTranslations("documentViewer");
  // Keeps the same labels object between renders for as long as `t` stays the same.
  return useMemo(
    () => ({
      close: t("close"),
      download: t("download"),
      share: t("share"),
      zoomIn: t("zoomIn"),
      zoomOut: t("zoomOut"),
      toolbar: t("toolbar"),
      loading: t("loading"),
      loadFailed: t("loadFailed"),
      retry: t("retry"),
      pageCount: (count) => t("pageCount", { count }),
      page: (page, count) => t("page", { page, count }),
      zoomValue: (percent) => t("zoomValue", { percent }),
    }),
    [t],
  );
}

/** Shows a document of the platform; it can be saved or shared from there. */
export function DocumentPreviewDialog({
  open,
  onOpenChange,
  title,
  subtitle,
  fileName,
  kind = "pdf",
  sourceUrl,
  sourceBlob,
  initialPage,
  download,
}: DocumentPreviewDialogProps) {
  const t = useTranslations("documentViewer");
  const labels = useViewerLabels();
  const [file, setFile] = useState<ViewedDocument | null>(null);
  const [failed, setFailed] = useState(false);
  // Its value is never shown; raising it reruns the effect below, which is how a retry works.
  const [attempt, setAttempt] = useState(0);
  // The ref holds the newest `download`, so a caller may pass a fresh function on each render
  // without restarting the fetch.
  const fetchFile = useRef(download);
  fetchFile.current = download;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt fetches the file anew.
  useEffect(() => {
    // The old file goes first, so a new source shows the loading state and not the previous
    // document.
    setFile(null);
    setFailed(false);
    if (!open) return;
    const run = new AbortController();
    let url = "";
    const show = (source: Blob) => {
      const blob = withType(source, kind);
      url = URL.createObjectURL(blob);
      setFile({ kind, url, blob });
    };
    // A blob at hand wins over `sourceUrl`. With neither, the file stays null and the dialog keeps
    // its loading state.
    if (sourceBlob) show(sourceBlob);
    else if (sourceUrl) {
      // Both handlers check the signal, because a download may still settle after the cleanup: a
      // late blob would replace the newer file and leave an object URL that nobody revokes, and an
      // abort would look like a failure.
      fetchFile
        .current(sourceUrl, { signal: run.signal })
        .then((blob) => !run.signal.aborted && show(blob))
        .catch(() => !run.signal.aborted && setFailed(true));
    }
    // An object URL keeps its blob in memory until it is revoked, so each run gives back the one
    // it made.
    return () => {
      run.abort();
      URL.revokeObjectURL(url);
    };
  }, [open, kind, sourceBlob, sourceUrl, attempt]);

  const save = useCallback(() => {
    // The link is never added to the page; its `download` attribute carries the name under which
    // the browser saves the blob.
    if (file) Object.assign(document.createElement("a"), { href: file.url, download: fileName }).click();
  }, [file, fileName]);

  const shared = useMemo(() => {
    const sharedFile = file && new File([file.blob], fileName, { type: file.blob.type });
    // Browsers differ in which files they share, so this very file is tested. Where the answer is
    // no, or `canShare` does not exist, the result is undefined and the share button is left out.
    return sharedFile && navigator.canShare?.({ files: [sharedFile] }) ? sharedFile : undefined;
  }, [file, fileName]);
  const share = async (sharedFile: File) => {
    try {
      await navigator.share({ files: [sharedFile], title });
    } catch (error) {
      // Closing the system's share sheet rejects with an AbortError, which is the user's choice
      // and brings no message.
      const isCancelled = error instanceof Error && error.name === "AbortError";
      if (!isCancelled) toast.error(t("shareFailed"));
    }
  };

  return (
    <DocumentViewerDialog
      open={open}
      onOpenChange={onOpenChange}
      title={title}
      subtitle={subtitle}
      file={file}
      failed={failed}
      onRetry={() => setAttempt((count) => count + 1)}
      onDownload={save}
      onShare={shared && (() => share(shared))}
      initialPage={initialPage}
      labels={labels}
    />
  );
}
