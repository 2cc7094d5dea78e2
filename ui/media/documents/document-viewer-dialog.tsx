/*
 * Lays out the document dialog: a header with the actions, a body and a zoom toolbar. The body
 * shows the first state that applies, in the order failure, loading, image, PDF, and the toolbar
 * appears once there is a file that has not failed. Zoom and reading position live here, while the
 * file, its failure and the retry come from the caller through props. Errors found while
 * displaying are kept here as well and lead to the same failure message as a failed fetch.
 */
import { Download, Minus, Plus, RotateCw, Share2, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogTitle } from "#ui/overlays";
import { DocumentViewer } from "./document-viewer";
import { DOCUMENT_VIEWER_ZOOM_STEPS } from "./page-layout";

export type DocumentKind = "pdf" | "image";

/** A document that has arrived; `url` is an address of the blob in this page. */
export type ViewedDocument = { kind: DocumentKind; url: string; blob: Blob };

/**
 * Texts arrive ready translated. The plain ones are strings, and those that hold numbers are
 * functions.
 */
export type DocumentViewerLabels = Record<
  "close" | "download" | "share" | "zoomIn" | "zoomOut" | "toolbar" | "loading" | "loadFailed" | "retry",
  string
> & {
  pageCount: (count: number) => string;
  page: (page: number, count: number) => string;
  /**
   * Takes a whole percentage: a zoom of 1.25 is passed as 125.
   */
  zoomValue: (percent: number) => string;
};

export type DocumentViewerDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  subtitle?: string | undefined;
  /** Null while it is being fetched. */
  file: ViewedDocument | null;
  /**
   * Says that fetching failed. A file that arrives but can't be displayed is noticed inside the
   * dialog and needs no flag from the caller.
   */
  failed: boolean;
  /**
   * Has to bring a new blob for a file that could not be read, since the failure is remembered by
   * the blob's identity.
   */
  onRetry: () => void;
  onDownload: () => void;
  /** Missing where nothing can be shared. */
  onShare?: (() => void) | undefined;
  /**
   * Counts from 1 and matters for PDFs alone; the image branch doesn't use it.
   */
  initialPage?: number | undefined;
  labels: DocumentViewerLabels;
};

/** A document over the page, with what can be done with it. */
export function DocumentViewerDialog({ open, onOpenChange, ...document }: DocumentViewerDialogProps) {
  // The popup's own close button is switched off because the header below brings one, in a row
  // with the other actions.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        className="h-[calc(100dvh-2rem)] max-w-(--drawer-document) gap-0 overflow-hidden p-0"
      >
        <OpenDocument {...document} />
      </DialogContent>
    </Dialog>
  );
}

function OpenDocument({
  title,
  subtitle,
  file,
  failed,
  onRetry,
  onDownload,
  onShare,
  initialPage,
  labels,
}: Omit<DocumentViewerDialogProps, "open" | "onOpenChange">) {
  // Holds a value from the zoom steps, not an index, and has to start on one of them: `indexOf`
  // would give -1 for anything else and both buttons would step from there.
  const [zoom, setZoom] = useState(1);
  // The count stays 0 until a PDF reports its pages, which hides the page label; an image never
  // reports any.
  const [position, setPosition] = useState({ page: 1, count: 0 });
  // A file that arrived and cannot be read; another one may be better.
  const [unreadable, setUnreadable] = useState<Blob>();
  const step = DOCUMENT_VIEWER_ZOOM_STEPS.indexOf(zoom);
  // A step outside the list yields undefined and leaves the zoom as it is. From 1, at index 2,
  // zooming in asks for index 3 and gives 1.25.
  const zoomTo = (next: number) => setZoom(DOCUMENT_VIEWER_ZOOM_STEPS[next] ?? zoom);
  // Comparing blobs clears the failure by itself once a different file arrives. The null check is
  // needed because `unreadable` starts out undefined.
  const hasFailed = failed || (file !== null && unreadable === file.blob);
  const { page, count } = position;

  return (
    <>
      <header className="flex items-center gap-2 border-b py-2 ps-6 pe-3">
        <div className="min-w-0 flex-1">
          <DialogTitle className="truncate leading-6">{title}</DialogTitle>
          {subtitle && <DialogDescription className="truncate text-xs">{subtitle}</DialogDescription>}
        </div>
        <IconButton label={labels.download} disabled={!file} onClick={onDownload}>
          <Download />
        </IconButton>
        {onShare && (
          <IconButton label={labels.share} onClick={onShare}>
            <Share2 />
          </IconButton>
        )}
        <DialogClose render={<Button variant="ghost" size="icon" className="size-10" aria-label={labels.close} />}>
          <X aria-hidden="true" className="size-5" />
        </DialogClose>
      </header>
      {hasFailed ? (
        <div role="alert" className="m-auto flex flex-col items-center gap-4 p-6 text-sm">
          {labels.loadFailed}
          <Button variant="outline" size="chat" onClick={onRetry}>
            <RotateCw aria-hidden="true" />
            {labels.retry}
          </Button>
        </div>
      ) : !file ? (
        <p role="status" className="m-auto flex items-center gap-2 text-sm text-trovela-grey">
          <Spinner className="size-4" />
          {labels.loading}
        </p>
      ) : file.kind === "image" ? (
        <section aria-label={title} className="thin-scrollbar min-h-0 flex-1 overflow-auto bg-trovela-surface p-6">
          <img
            src={file.url}
            alt={subtitle ?? title}
            style={{ width: `${zoom * 100}%` }}
            className="mx-auto max-w-none"
            onError={() => setUnreadable(file.blob)}
          />
        </section>
      ) : (
        <DocumentViewer
          file={file.blob}
          title={title}
          zoom={zoom}
          initialPage={initialPage}
          className="flex-1"
          onLoad={(pages) => setPosition({ page: 1, count: pages })}
          onPageChange={(current) => setPosition((known) => ({ ...known, page: current }))}
          onError={() => setUnreadable(file.blob)}
        />
      )}
      {file && !hasFailed && (
        <div
          role="toolbar"
          aria-label={labels.toolbar}
          className="flex items-center justify-center gap-2 border-t py-1.5 text-sm tabular-nums"
        >
          {count > 0 && (
            <span title={labels.pageCount(count)} className="me-4">
              {labels.page(page, count)}
            </span>
          )}
          <IconButton label={labels.zoomOut} disabled={step <= 0} onClick={() => zoomTo(step - 1)}>
            <Minus />
          </IconButton>
          <output className="w-12 text-center">{labels.zoomValue(Math.round(zoom * 100))}</output>
          <IconButton
            label={labels.zoomIn}
            disabled={step === DOCUMENT_VIEWER_ZOOM_STEPS.length - 1}
            onClick={() => zoomTo(step + 1)}
          >
            <Plus />
          </IconButton>
        </div>
      )}
    </>
  );
}

type IconButtonProps = { label: string; disabled?: boolean; onClick: () => void; children: ReactNode };

/**
 * The label serves both as accessible name and as tooltip, since the button shows nothing but an
 * icon. The remaining props, `disabled` and `onClick`, go straight to the button.
 */
const IconButton = ({ label, children, ...button }: IconButtonProps) => (
  <Button variant="ghost" size="icon" className="size-10 [&_svg]:size-4" aria-label={label} title={label} {...button}>
    {children}
  </Button>
);
