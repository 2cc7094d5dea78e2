/*
 * Draws a file as a small chip with an icon, a name and a line of facts, and formats those facts
 * for the user's language. The media type is first reduced to a preview kind, which then picks
 * both the icon and the translated word for the type. The chip takes one of three shapes,
 * depending on whether it was given a way to open the file, to download it, or neither.
 */
import { Download, File, FileImage, FileSpreadsheet, FileText, type LucideIcon } from "lucide-react";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { type AgentFilePreviewKind, agentFilePreviewKind } from "./agent-files";

/**
 * The Record type makes a new preview kind fail to compile until it has an icon here.
 */
const ICONS: Record<AgentFilePreviewKind, LucideIcon> = {
  pdf: FileText,
  table: FileSpreadsheet,
  image: FileImage,
  text: FileText,
  none: File,
};

export function AgentFileIcon({ mediaType, className }: { mediaType: string; className?: string }) {
  const Icon = ICONS[agentFilePreviewKind(mediaType)];
  return <Icon aria-hidden="true" className={cn("size-4 shrink-0 text-trovela-grey", className)} />;
}

/** "PDF · 1.2 MB" */
export function useAgentFileMeta(): (mediaType: string, sizeBytes?: number, note?: string) => string {
  const t = useTranslations("fleetDispatch.aiAgent.files.kind");
  const locale = useLocale();
  // A size that is missing or 0 is left out and not shown as "0 bytes". The hook returns a
  // function, so one call at the top of a component can serve any number of files.
  return (mediaType, sizeBytes, note) =>
    joinFacts([t(agentFilePreviewKind(mediaType)), sizeBytes ? formatFileSize(sizeBytes, locale) : undefined, note]);
}

/**
 * Decimal steps, as the units kilobyte and megabyte mean them in Intl, and not 1024.
 */
const KILO = 1000;

/**
 * Picks the unit by size and keeps one decimal only below 10 of a larger unit. In English 850
 * gives "850 bytes", 1,500 gives "1.5 kB", 1,234,567 gives "1.2 MB" and 12,345,678 gives "12 MB".
 * Megabyte is the largest unit, so bigger files just get a larger number.
 */
export function formatFileSize(bytes: number, locale: string): string {
  const [unit, size] =
    bytes < KILO ? ["byte", bytes] : bytes < KILO ** 2 ? ["kilobyte", bytes / KILO] : ["megabyte", bytes / KILO ** 2];
  return new Intl.NumberFormat(locale, {
    style: "unit",
    unit: unit as string,
    unitDisplay: unit === "byte" ? "long" : "short",
    maximumFractionDigits: Number(size) < 10 && unit !== "byte" ? 1 : 0,
  }).format(Number(size));
}

export type AgentFileChipProps = {
  align?: "start" | "end";
  filename: string;
  mediaType: string;
  sizeBytes?: number | undefined;
  note?: string | undefined;
  onDownload?: (() => void) | undefined;
  /**
   * Required even when nothing can be downloaded. It becomes the button's accessible name in place
   * of the visible text, so it should name the file.
   */
  downloadLabel: string;
  onOpen?: (() => void) | undefined;
  openLabel?: string;
  selected?: boolean;
  /** Says that the file has changes which are not saved. */
  unsavedLabel?: string | undefined;
};

/**
 * Shared by the three buttons below, so that hover and keyboard focus look alike whether the whole
 * chip or a part of it is pressed.
 */
const button =
  "outline-none transition-colors hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue";

/** A file in the chat: to open it, to save it, or both. */
export function AgentFileChip(props: AgentFileChipProps) {
  const { align = "start", filename, mediaType, sizeBytes, note, onDownload, downloadLabel } = props;
  const { onOpen, openLabel, selected = false, unsavedLabel } = props;
  const metaOf = useAgentFileMeta();
  const content = (
    <>
      <AgentFileIcon mediaType={mediaType} />
      <span className="min-w-0 flex-1 text-start">
        <span className="block truncate font-medium text-sm text-trovela-navy">{filename}</span>
        <span className="block text-trovela-grey text-xs">{metaOf(mediaType, sizeBytes, note)}</span>
      </span>
      {unsavedLabel && (
        <span
          role="img"
          aria-label={unsavedLabel}
          title={unsavedLabel}
          className="size-2 rounded-full bg-amber-progress"
        />
      )}
    </>
  );
  // The frame is separate from the body because a chip that only downloads puts both on a single
  // button, while the other shapes need the frame around several children.
  const frame = cn(
    "flex w-fit max-w-full items-stretch overflow-hidden rounded-lg border border-trovela-creme bg-white",
    align === "end" && "self-end",
    selected && "border-trovela-navy",
  );
  const body = "flex min-w-0 items-center gap-2.5 px-3 py-2";

  // With download as the only action the whole chip is the button, which gives a larger target.
  if (!onOpen && onDownload) {
    return (
      <button type="button" aria-label={downloadLabel} onClick={onDownload} className={cn(frame, body, button)}>
        {content}
        <Download aria-hidden="true" className="size-4 text-trovela-grey" />
      </button>
    );
  }
  // Opening and downloading are siblings in a plain frame, since HTML does not allow a button
  // inside a button. With neither action the content is plain text that takes no focus.
  return (
    <div className={frame}>
      {onOpen ? (
        <button
          type="button"
          aria-label={openLabel}
          aria-pressed={selected}
          onClick={onOpen}
          className={cn(body, button)}
        >
          {content}
        </button>
      ) : (
        <div className={body}>{content}</div>
      )}
      {onDownload && (
        <button
          type="button"
          aria-label={downloadLabel}
          title={downloadLabel}
          onClick={onDownload}
          className={cn("border-trovela-creme border-s px-2.5 text-trovela-grey", button)}
        >
          <Download aria-hidden="true" className="size-4" />
        </button>
      )}
    </div>
  );
}
