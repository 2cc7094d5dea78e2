/*
 * Shows one attachment of a message in the form that its review state and kind allow. Rejection is
 * decided first, then review; what remains becomes a picture, an audio player or a file line.
 * While the reader's own picture is under review, a local preview stands in for it, and an effect
 * drops that preview once the review is over. Pictures and file lines share one link, which can
 * ask for an address at the moment of the click.
 */
import { Archive, AudioLines, CircleX, FileText, Film, Image as ImageIcon } from "lucide-react";
import { type ComponentPropsWithRef, type MouseEvent, useEffect } from "react";
import { useDashboardPlatform, useRemotePicture } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import { isAttachmentRejected, isAttachmentUnderReview } from "../rules/attachment-policy";
import type { ChatTimelineAttachment } from "../rules/timeline-message";
import { useAttachmentPreviews } from "../state/attachment-previews";
import { chatTones } from "./chat-tones";
import type { ChatMessageLabels } from "./message-labels";
import { attachmentAddress, openAttachment } from "./open-attachment";

const ICONS = { image: ImageIcon, audio: AudioLines, video: Film, archive: Archive, file: FileText };
const BYTES_PER_MB = 1_048_576;

export type AttachmentTileProps = {
  attachment: ChatTimelineAttachment;
  own: boolean;
  labels: ChatMessageLabels;
  showModerationDetail?: boolean | undefined;
  /**
   * When given, a click asks this for the address instead of following the link. It also makes a
   * file openable that has no preview address.
   */
  onResolveUrl?: ((attachmentId: string) => Promise<string | null | undefined>) | undefined;
};

/** Photos and voice messages from phones have names that say nothing. */
function attachmentName({ fileName, kind }: ChatTimelineAttachment, labels: ChatMessageLabels): string {
  // Matches the whole name, with or without an extension: "attachment 2.jpg", "blob" and a UUID
  // such as 36 hex digits and dashes count, "IMG_1234.jpg" does not. Kinds other than image and
  // audio keep even such a name.
  const saysNothing = /^(?:attachment(?: \d+)?|image|blob|[\da-f-]{32,})(?:\.\w+)?$/i.test(fileName);
  if (saysNothing && kind === "image") return labels.attachmentPhoto;
  if (saysNothing && kind === "audio") return labels.attachmentVoiceNote;
  return fileName;
}

/** A file of a message, as far as the platform has checked it. */
export function AttachmentTile({ attachment, own, labels, showModerationDetail, onResolveUrl }: AttachmentTileProps) {
  const { id, kind, moderationReason, previewUrl } = attachment;
  const previews = useAttachmentPreviews();
  const name = attachmentName(attachment, labels);
  const address = attachmentAddress(previewUrl);
  const isRejected = isAttachmentRejected(attachment);
  const isUnderReview = isAttachmentUnderReview(attachment);
  // Stays falsy or empty, and so renders nothing, unless detail is wanted and the reason has more
  // than blanks.
  const reason = showModerationDetail && moderationReason.trim();
  // Must stand above the early returns, since React needs the same hooks in each render. It runs
  // for rejected files too, as they are no longer under review.
  useEffect(() => {
    if (!isUnderReview) previews?.forget(id);
  }, [previews, id, isUnderReview]);

  if (isRejected) {
    return (
      <div className={cn("rounded-lg px-2.5 py-2 text-sm", own ? "bg-white/15" : "bg-red-bg text-red-text")}>
        <p className="flex items-center gap-2 font-medium">
          <CircleX aria-hidden="true" className="size-4 shrink-0" />
          <span className="min-w-0 truncate">{name}</span>
        </p>
        <p className="text-xs">{labels.rejected}</p>
        {reason && <p className="text-xs">{reason}</p>}
      </div>
    );
  }

  // Others never get a local picture, and a missing store or entry falls through to the plain
  // review tile below.
  const localPicture = isUnderReview && own && kind === "image" ? previews?.get(id) : undefined;
  if (localPicture) {
    return (
      <div className="relative overflow-hidden rounded-lg">
        <img src={localPicture} alt={name} className="max-h-72 w-auto max-w-full object-contain" />
        <p
          role="status"
          className="absolute inset-x-0 bottom-0 flex items-center gap-2 bg-trovela-navy/75 px-2.5 py-1.5 text-white text-xs"
        >
          <Spinner className="size-3.5" />
          {labels.underReview}
        </p>
      </div>
    );
  }

  const Icon = ICONS[kind];
  if (isUnderReview) {
    return (
      <div className={cn("rounded-lg px-2.5 py-2 text-sm", own ? "bg-white/15" : chatTones.mutedSurface)}>
        <p className="flex items-center gap-2">
          <Icon aria-hidden="true" className="size-4 shrink-0" />
          <span className="min-w-0 truncate">{name}</span>
        </p>
        <p role="status" className="mt-1 flex items-center gap-2 text-xs">
          <Spinner className="size-3.5" />
          {labels.underReview}
        </p>
        {reason && <p className="text-xs">{reason}</p>}
      </div>
    );
  }

  // The address is passed once more to the picture below because the check narrows the variable,
  // not the property in this object.
  const link = { address, attachmentId: id, onResolveUrl };
  if (kind === "image" && address) return <AttachmentPicture {...link} address={address} name={name} />;
  if (kind === "audio" && address) return <AttachmentAudio address={address} name={name} />;
  const file = <AttachmentFileLine name={name} sizeBytes={attachment.sizeBytes} icon={<Icon aria-hidden="true" />} />;
  const tile = cn(
    "flex items-center gap-2.5 rounded-lg px-2.5 py-2 text-sm [&_svg]:size-4 [&_svg]:shrink-0",
    own ? "bg-white/15" : cn(chatTones.surface),
  );
  // With neither an address nor a resolver there is nothing to open, so the file line stays plain
  // and the link never has to stand without a target.
  if (!address && !onResolveUrl) return <div className={tile}>{file}</div>;
  return (
    <AttachmentLink {...link} className={cn(tile, own ? "hover:bg-white/25" : chatTones.hover)}>
      {file}
    </AttachmentLink>
  );
}

function AttachmentFileLine({ name, sizeBytes, icon }: { name: string; sizeBytes: number; icon: React.ReactNode }) {
  const locale = useLocale();
  const megabytes = sizeBytes / BYTES_PER_MB;
  // Below 0.1 MB the size is given in whole kilobytes, at least 1: 51,200 bytes are 0.049 MB and
  // show as 50 kB, 100 bytes as 1 kB. From there on it has up to one decimal: 3,500,000 bytes show
  // as 3.3 MB. An unknown size of 0 is computed as well but left out of the line.
  const size = new Intl.NumberFormat(locale, {
    style: "unit",
    unit: megabytes < 0.1 ? "kilobyte" : "megabyte",
    maximumFractionDigits: megabytes < 0.1 ? 0 : 1,
  }).format(megabytes < 0.1 ? Math.max(1, sizeBytes / 1024) : megabytes);
  return (
    <>
      {icon}
      <span className="min-w-0 flex-1 truncate">{name}</span>
      {sizeBytes > 0 && <span className="shrink-0 text-xs tabular-nums opacity-75">{size}</span>}
    </>
  );
}

type AttachmentLinkProps = Omit<ComponentPropsWithRef<"a">, "href"> &
  Pick<AttachmentTileProps, "onResolveUrl"> & { address?: string | undefined; attachmentId: string };

function AttachmentLink({ address, attachmentId, onResolveUrl, className, ...props }: AttachmentLinkProps) {
  const platform = useDashboardPlatform();
  const open = (event: MouseEvent) => {
    // Without a resolver the browser follows href by itself. With one, the default must be stopped
    // first, or the click would also open href, which may be a bare "#".
    if (!onResolveUrl) return;
    event.preventDefault();
    openAttachment({ platform, resolve: () => onResolveUrl(attachmentId), previewUrl: address ?? "" });
  };
  // The caller's props come first so that the address, target and click handler set here win over
  // them.
  return (
    <a
      {...props}
      href={address ?? "#"}
      target="_blank"
      rel="noopener noreferrer"
      onClick={open}
      className={cn("outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue", className)}
    />
  );
}

function AttachmentPicture({ name, address, ...link }: AttachmentLinkProps & { name: string; address: string }) {
  // Until there is a picture to show, the link holds a box of fixed size with the name, and can
  // already be clicked.
  const picture = useRemotePicture(address);
  return (
    <AttachmentLink {...link} address={address} className="block overflow-hidden rounded-lg">
      {picture ? (
        <img src={picture} alt={name} className="max-h-60 w-auto max-w-full object-contain" />
      ) : (
        <span className="flex h-40 w-56 max-w-full items-center justify-center gap-2 text-sm">
          <ImageIcon aria-hidden="true" className="size-4" />
          {name}
        </span>
      )}
    </AttachmentLink>
  );
}

function AttachmentAudio({ name, address }: { name: string; address: string }) {
  // The same hook as for pictures supplies the sound. While it gives nothing, the player stands
  // there without a source. No link is involved, so a resolver has no effect on audio.
  const source = useRemotePicture(address);
  return (
    <div className="flex flex-col gap-1.5 text-sm">
      <p className="flex items-center gap-2">
        <AudioLines aria-hidden="true" className="size-4" />
        {name}
      </p>
      {/* biome-ignore lint/a11y/useMediaCaption: nobody has written down what people say to each other. */}
      <audio controls preload="metadata" src={source} className="h-9 max-w-full" />
    </div>
  );
}
