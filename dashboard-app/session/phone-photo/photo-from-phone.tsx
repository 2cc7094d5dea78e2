import { Camera } from "lucide-react";
import { useEffect, useEffectEvent, useRef } from "react";
import { useRemotePicture } from "#app/runtime";
import { SafeImage } from "#ui/media";
import { PhonePhotoHandoffPanel, type PhonePhotoHandoffPanelProps } from "./phone-photo-handoff-panel";
import { photoArrival, type SeenPhoto } from "./photo-arrival";

type PhotoFromPhoneProps = Pick<PhonePhotoHandoffPanelProps, "link"> & {
  /** The latest photo, as far as the caller has asked for it. */
  photoUrl: string | null;
  copy: PhonePhotoHandoffPanelProps["copy"] & { retake: string };
  /** The caller asks for the photo again and again while it is taken anew, or is missing. */
  isRetaking: boolean;
  onRetakingChange: (isRetaking: boolean) => void;
  /** A phone has just sent a photo. */
  onArrival: () => void;
  /** The photo is what comes next, so it is brought into view. */
  isNext?: boolean;
};

const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: "nearest" });

/** A photo that only phones take: shown when it is there, else the way to take it. */
export function PhotoFromPhone({
  photoUrl,
  link,
  copy,
  isRetaking,
  onRetakingChange,
  onArrival,
  isNext = false,
}: PhotoFromPhoneProps) {
  const picture = useRemotePicture(photoUrl);
  const seen = useRef<SeenPhoto>(undefined);
  const look = useEffectEvent((current: string | null) => {
    const arrival = photoArrival(seen.current, current);
    seen.current = arrival.seen;
    if (arrival.isShown) onRetakingChange(false);
    if (arrival.isNew) onArrival();
  });
  useEffect(() => look(photoUrl), [photoUrl]);

  if (photoUrl && !isRetaking) {
    return (
      <div ref={isNext ? bringIntoView : undefined} className="flex items-center gap-4">
        <span className="h-22.5 w-30 shrink-0 overflow-hidden rounded-lg bg-trovela-surface">
          <SafeImage src={picture} alt="" className="size-full object-cover" />
        </span>
        <button
          type="button"
          onClick={() => onRetakingChange(true)}
          className="inline-flex items-center gap-1.5 rounded-sm font-semibold text-sm text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          <Camera aria-hidden="true" className="size-4" />
          {copy.retake}
        </button>
      </div>
    );
  }
  return (
    <div ref={isNext ? bringIntoView : undefined}>
      <PhonePhotoHandoffPanel link={link} copy={copy} onCancel={photoUrl ? () => onRetakingChange(false) : undefined} />
    </div>
  );
}
