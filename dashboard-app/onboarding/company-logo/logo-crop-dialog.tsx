/*
 * Shows a picked picture behind a square frame and hands the framed piece back as a Blob. The file
 * becomes an object URL for the cropper, which reports the framed area in pixels of the picture,
 * and renderCrop draws that area once it is applied. The slider and the cropper share one zoom
 * value. After success the dialog stays in its applying state and relies on the parent to take it
 * away.
 */
import { useEffect, useState } from "react";
import Cropper from "react-easy-crop";
import "react-easy-crop/react-easy-crop.css";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { type CropArea, renderCrop } from "./render-crop";

/**
 * Below 1 the picture can become smaller than the frame. As its position is not restricted either,
 * the area may begin at a negative x or y or reach past the picture's edge.
 */
const MIN_ZOOM = 0.4;
const MAX_ZOOM = 3;
const ZOOM_STEP = 0.01;
const START = { x: 0, y: 0 };

type LogoCropDialogProps = { file: File; onCancel: () => void; onApply: (logo: Blob) => void };

/** Lets somebody choose the square piece of a picture that becomes the logo. */
export function LogoCropDialog({ file, onCancel, onApply }: LogoCropDialogProps) {
  const t = useTranslations("logoCropper");
  const [imageUrl, setImageUrl] = useState("");
  const [position, setPosition] = useState(START);
  const [zoom, setZoom] = useState(1);
  // Null until the cropper has reported an area; until then the apply button is disabled.
  const [area, setArea] = useState<CropArea | null>(null);
  const [isApplying, setApplying] = useState(false);

  // Each file starts over with its own object URL, which is revoked when the file changes or the
  // dialog goes away.
  useEffect(() => {
    const url = URL.createObjectURL(file);
    setImageUrl(url);
    setPosition(START);
    setZoom(1);
    // The old area was measured on the former picture and must not be applied to the new one.
    setArea(null);
    return () => URL.revokeObjectURL(url);
  }, [file]);

  async function apply(): Promise<void> {
    if (!area || isApplying) return;
    setApplying(true);
    try {
      // The picture is read from imageUrl again, so the URL has to last until then; closing is
      // held off while isApplying is set.
      onApply(await renderCrop(imageUrl, area));
    } catch {
      toast.error(t("error"));
      // Only a failure ends the applying state, so the same piece can be tried again or cancelled.
      setApplying(false);
    }
  }

  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isApplying && onCancel()}>
      <DialogContent className="max-w-md">
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("hint")}</DialogDescription>
        <div className="relative h-72 overflow-hidden rounded-lg bg-trovela-creme">
          {imageUrl && (
            <Cropper
              disableAutomaticStylesInjection
              image={imageUrl}
              aspect={1}
              objectFit="contain"
              restrictPosition={false}
              showGrid={false}
              crop={position}
              zoom={zoom}
              minZoom={MIN_ZOOM}
              maxZoom={MAX_ZOOM}
              onCropChange={setPosition}
              onZoomChange={setZoom}
              onCropComplete={(_, pixels) => setArea(pixels)}
            />
          )}
        </div>
        <label className="flex items-center gap-3 text-sm">
          {t("zoom")}
          <input
            type="range"
            min={MIN_ZOOM}
            max={MAX_ZOOM}
            step={ZOOM_STEP}
            value={zoom}
            onChange={({ target }) => setZoom(Number(target.value))}
            className="min-w-0 flex-1 accent-trovela-navy"
          />
        </label>
        <DialogFooter>
          <Button variant="secondary" size="sm" disabled={isApplying} onClick={onCancel}>
            {t("cancel")}
          </Button>
          <Button size="sm" disabled={!area || isApplying} onClick={apply}>
            {isApplying && <Spinner />}
            {t("apply")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
