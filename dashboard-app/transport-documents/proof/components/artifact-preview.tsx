/*
 * Shows one item of a proof, either as a picture or as an icon with a label. `isPicture` makes
 * that choice from the content type, and `useArtifactPicture` supplies the address to load. Until
 * there is an address a skeleton stands in, and a failure at either step leads to the placeholder.
 */
import { FileText, ImageOff } from "lucide-react";
import { useEffect, useState } from "react";
import { cn, Skeleton } from "#ui/foundation";
import { SafeImage } from "#ui/media";
import { plainContentType, useArtifactPicture } from "../data/use-artifact-picture";
import { type PodMediaItem, podMediaFit } from "../rules/media-review";

type ProofOfDeliveryArtifactPreviewProps = {
  artifact: PodMediaItem;
  size: "tile" | "large";
  /** Stands where the picture would be. */
  fallbackLabel: string;
  /** Fresh addresses may help. */
  onPreviewError?: (() => void) | undefined;
};

/**
 * The check for images ignores case, so "IMAGE/PNG" passes as well.
 */
export const isPicture = ({ contentType }: Pick<PodMediaItem, "contentType">): boolean =>
  plainContentType(contentType) === "" || contentType.toLowerCase().startsWith("image/");

/** A photo, a signature or a page of a proof. */
export function ProofOfDeliveryArtifactPreview(props: ProofOfDeliveryArtifactPreviewProps) {
  return isPicture(props.artifact) ? (
    <PicturePreview {...props} />
  ) : (
    <Placeholder icon={FileText} label={props.fallbackLabel} />
  );
}

function PicturePreview({ artifact, size, fallbackLabel, onPreviewError }: ProofOfDeliveryArtifactPreviewProps) {
  const { src, hasFailed } = useArtifactPicture(artifact);
  // Remembers which address failed instead of a mere flag, so a fresh address gets its own try
  // without any reset.
  const [brokenSrc, setBrokenSrc] = useState<string>();
  const [natural, setNatural] = useState({ width: 0, height: 0 });
  // Both values start out undefined; without the first check a picture that is still loading would
  // count as broken.
  const isBroken = hasFailed || (src !== undefined && src === brokenSrc);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each failure, whoever listens.
  useEffect(() => {
    // Depends on `isBroken` alone, so a parent that passes a new callback on each render is not
    // called again for the same failure.
    if (isBroken) onPreviewError?.();
  }, [isBroken]);

  if (isBroken) return <Placeholder icon={ImageOff} label={fallbackLabel} />;
  if (!src) return <Skeleton className="size-full min-h-16" />;
  return (
    <SafeImage
      src={src}
      alt={artifact.alt}
      hideOnError={false}
      onError={() => setBrokenSrc(src)}
      onLoad={({ currentTarget }) =>
        setNatural({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })
      }
      className={cn(
        "size-full",
        size === "tile" && podMediaFit(natural.width, natural.height) === "cover" ? "object-cover" : "object-contain",
      )}
    />
  );
}

function Placeholder({ icon: Icon, label }: { icon: typeof FileText; label: string }) {
  return (
    <span className="flex size-full flex-col items-center justify-center gap-1 p-1 text-center text-trovela-grey text-xs">
      <Icon aria-hidden="true" className="size-5 shrink-0" />
      <span className="line-clamp-2 break-words">{label}</span>
    </span>
  );
}
