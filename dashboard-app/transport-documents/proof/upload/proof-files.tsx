/*
 * Shared parts for working with chosen files: a strip with thumbnails and remove buttons, a hook
 * around the browser's file input, and a count for screen readers. None of them stores the files;
 * the caller passes the list in and receives a new array or the newly chosen files. The hook
 * returns both an element and a function, and the element must be rendered for the function to
 * have any effect.
 */
import { FileText, X } from "lucide-react";
import { useRef } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { SafeImage } from "#ui/media";
import { useObjectUrl } from "./use-object-url";

type FileStripProps = {
  files: readonly File[];
  onChange: (files: File[]) => void;
  disabled?: boolean | undefined;
};

/** The chosen files, each with a button that takes it away. */
export function ProofFileStrip({ files, onChange, disabled }: FileStripProps) {
  const t = useTranslations("orderAttachments");
  const locale = useLocale();
  if (files.length === 0) return null;
  // Counts 1000 bytes as a kilobyte and shows at least 1, so a file of 300 bytes does not read as
  // 0; 2400 bytes read as 2. Removal goes by position, so of a file chosen twice only the one
  // clicked disappears.
  const size = new Intl.NumberFormat(locale, { style: "unit", unit: "kilobyte", maximumFractionDigits: 0 });
  return (
    <ul className="thin-scrollbar flex gap-2 overflow-x-auto pb-1">
      {files.map((file, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be chosen twice.
        <li key={`${position} ${file.name}`} className="flex w-40 shrink-0 items-center gap-2 rounded-lg border p-1.5">
          <ProofFileThumbnail file={file} />
          <span className="min-w-0 flex-1 text-xs">
            <span className="block truncate font-medium" title={file.name}>
              {file.name}
            </span>
            <span className="text-trovela-grey">{size.format(Math.max(1, file.size / 1000))}</span>
          </span>
          <button
            type="button"
            aria-label={t("removeFile", { fileName: file.name })}
            disabled={disabled}
            onClick={() => onChange(files.filter((_, other) => other !== position))}
            className="flex size-7 shrink-0 items-center justify-center rounded-full text-trovela-grey outline-none enabled:hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <X aria-hidden="true" className="size-4" />
          </button>
        </li>
      ))}
    </ul>
  );
}

function ProofFileThumbnail({ file }: { file: File }) {
  // Only files with an image type use this address; others, also those whose type the browser
  // leaves empty, get the icon.
  const url = useObjectUrl(file);
  return (
    <span className="flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-md bg-trovela-surface">
      {file.type.startsWith("image/") ? (
        <SafeImage src={url} alt="" className="size-full object-cover" />
      ) : (
        <FileText aria-hidden="true" className="size-5 text-trovela-grey" />
      )}
    </span>
  );
}

type FileChoice = {
  accept: string;
  multiple?: boolean;
  /** Phones offer this camera first. */
  capture?: "environment";
  /**
   * Gets only the files of this one choice; adding them to earlier ones is up to the caller.
   */
  onFiles: (files: File[]) => void;
};

/** The system's own file chooser, opened by whatever button calls `open`. */
export function useFileChooser({ accept, multiple = true, capture, onFiles }: FileChoice) {
  const input = useRef<HTMLInputElement>(null);
  const element = (
    <input
      ref={input}
      type="file"
      hidden
      accept={accept}
      multiple={multiple}
      {...(capture && { capture })}
      onChange={({ currentTarget }) => {
        // Copied into an array first, because the reset below empties the input's own list.
        const files = [...(currentTarget.files ?? [])];
        // Else choosing the same file again would change nothing.
        currentTarget.value = "";
        // An empty choice is not passed on, so it cannot wipe what the caller already has.
        if (files.length > 0) onFiles(files);
      }}
    />
  );
  // Does nothing while the element is not mounted.
  return { element, open: () => input.current?.click() };
}

/** How many files have been added, for assistive technology. */
export function FileCount({ count }: { count: number }) {
  // The region stays in the page with empty text at 0, so that a screen reader notices when the
  // count is filled in.
  const t = useTranslations("orderPodUpload");
  return (
    <span role="status" className="sr-only">
      {count > 0 ? `${t("files")}: ${count}` : ""}
    </span>
  );
}
