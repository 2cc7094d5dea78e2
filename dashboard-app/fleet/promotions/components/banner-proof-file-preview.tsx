/*
 * Shows the chosen photo before it is sent: a thumbnail drawn from the local file, its name and
 * size, and the month and vehicle it will count for. The parent holds the file and drops it
 * through onRemove, which is blocked while busy.
 */
import { X } from "lucide-react";
import { useEffect, useRef } from "react";
import { useLocale } from "#ui/environment";
import { Button } from "#ui/foundation";
import { drawThumbnail } from "../data/draw-thumbnail";
import { type BannerCopyScope, useBannerTexts } from "./banner-texts";
import { monthLabel } from "./month-field";

/**
 * Sets the canvas's drawing size and has to agree with the size-28 class, which is 112 px at the
 * default root size; otherwise the browser would scale the drawing.
 */
const SIZE_PX = 112;
/**
 * Binary megabytes: a file of 1,572,864 bytes is shown as 1.50 MB.
 */
const BYTES_PER_MB = 1_048_576;

function BannerProofThumbnail({ file }: { file: File }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // Whatever drawThumbnail returns becomes the effect's cleanup, which React runs before drawing
  // another file and on unmount.
  useEffect(() => (canvas.current ? drawThumbnail(canvas.current, file) : undefined), [file]);
  return (
    <canvas
      ref={canvas}
      role="img"
      aria-label={file.name}
      width={SIZE_PX}
      height={SIZE_PX}
      className="size-28 shrink-0 rounded-lg bg-trovela-creme"
    />
  );
}

type BannerProofFilePreviewProps = {
  file: File;
  month: string;
  vehicleLabel: string | undefined;
  isBusy: boolean;
  onRemove: () => void;
  copyScope: BannerCopyScope;
};

/** The photo that is about to be sent, and for what. */
export function BannerProofFilePreview({
  file,
  month,
  vehicleLabel,
  isBusy,
  onRemove,
  copyScope,
}: BannerProofFilePreviewProps) {
  const t = useBannerTexts(copyScope);
  const locale = useLocale();
  // Until a vehicle is picked, the summary sentence is filled with the placeholder.
  const vehicle = vehicleLabel ?? t("upload.vehiclePlaceholder");
  return (
    <div className="flex items-start gap-4 rounded-lg border-2 border-trovela-creme p-3">
      <BannerProofThumbnail file={file} />
      <dl className="flex min-w-0 flex-1 flex-col gap-2 text-sm">
        <div>
          <dt className="text-trovela-grey">{t("upload.previewLabel")}</dt>
          <dd className="truncate font-medium">{file.name}</dd>
          <dd className="text-trovela-grey tabular-nums">{(file.size / BYTES_PER_MB).toFixed(2)} MB</dd>
        </div>
        <div>
          <dt className="text-trovela-grey">{t("upload.summaryLabel")}</dt>
          <dd>{t("upload.summaryFor", { month: monthLabel(month, locale), vehicle })}</dd>
        </div>
      </dl>
      <Button
        variant="ghost"
        size="icon"
        aria-label={t("upload.removeFile")}
        title={t("upload.removeFile")}
        disabled={isBusy}
        onClick={onRemove}
        className="size-8"
      >
        <X aria-hidden="true" />
      </Button>
    </div>
  );
}
