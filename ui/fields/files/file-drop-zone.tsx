/*
 * Takes files from two sources, a drop on the visible button and the browser's file picker, and
 * passes both through `take`, which decides whether they count and which callback hears of them. A
 * click on the button is forwarded to a hidden file input by its ref. `accept` reaches only that
 * input, so a drop can bring files of other types. The files are not kept here; the only state is
 * whether a drag hovers above the button.
 */
import { Upload } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";

/**
 * The union at the end ties `multiple` to its callback: with `multiple: true` only `onFilesSelect`
 * can be given, otherwise only `onFileSelect`.
 */
export type FileDropZoneProps = {
  /** File types as in an `accept` attribute: "application/pdf,image/jpeg". */
  accept?: string;
  /** What is taken, in words. */
  hint?: ReactNode;
  /**
   * Blocks the zone just as `disabled` does, and also shows the spinner and marks the button as
   * busy.
   */
  isUploading?: boolean;
  disabled?: boolean;
  inputId?: string;
  className?: string;
  /** Replaces the invitation to drag or choose. */
  children?: ReactNode;
} & (
  | { multiple?: false; onFileSelect: (file: File) => void; onFilesSelect?: never }
  | { multiple: true; onFilesSelect: (files: File[]) => void; onFileSelect?: never }
);

/** Takes files that are dropped on it or chosen. Whether they suit is for the caller to check. */
export function FileDropZone({
  accept,
  hint,
  isUploading = false,
  disabled = false,
  inputId,
  className,
  children,
  multiple,
  onFileSelect,
  onFilesSelect,
}: FileDropZoneProps) {
  const t = useTranslations("documentCase");
  const input = useRef<HTMLInputElement>(null);
  const [isTarget, setIsTarget] = useState(false);
  const blocked = disabled || isUploading;

  // A drop of plain text carries an empty list and `files` may be null; both leave `first`
  // undefined and end here. Without `multiple`, three dropped files report the first and ignore
  // the other two.
  const take = (files: FileList | null) => {
    const [first, ...others] = files ?? [];
    if (!first || blocked) return;
    if (multiple) onFilesSelect([first, ...others]);
    else onFileSelect(first);
  };

  return (
    <>
      <button
        type="button"
        disabled={blocked}
        aria-busy={isUploading || undefined}
        onClick={() => input.current?.click()}
        onDragOver={(event) => {
          // The browser allows a drop only where this event is cancelled.
          event.preventDefault();
          setIsTarget(!blocked);
        }}
        onDragLeave={(event) => {
          // Moving onto the icon or the text inside also fires this event. The highlight goes only
          // when the pointer enters something outside the button.
          if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setIsTarget(false);
        }}
        onDrop={(event) => {
          // Keeps the browser from opening the dropped file in place of the page.
          event.preventDefault();
          // A drop is not followed by a drag leave, so the highlight has to end here.
          setIsTarget(false);
          take(event.dataTransfer.files);
        }}
        className={cn(
          "flex w-full flex-col items-center justify-center gap-1 rounded-lg border-2 border-trovela-creme-dark border-dashed",
          "bg-white px-4 py-6 text-center text-sm text-trovela-navy outline-none transition-colors",
          "enabled:hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50",
          isTarget && "border-trovela-navy bg-trovela-surface",
          className,
        )}
      >
        {isUploading ? (
          <Spinner className="mb-1 size-5" />
        ) : (
          <Upload aria-hidden="true" className="mb-1 size-5 text-trovela-grey" />
        )}
        {children ?? (
          <span>
            {t("dropHint")} <span className="font-semibold underline">{t("chooseFile")}</span>
          </span>
        )}
        {hint && <span className="text-trovela-grey text-xs">{hint}</span>}
      </button>
      <input
        ref={input}
        id={inputId}
        type="file"
        hidden
        accept={accept}
        multiple={multiple}
        disabled={blocked}
        onChange={(event) => {
          // Has to come before the value is emptied, because that also empties the input's file
          // list.
          take(event.currentTarget.files);
          // Else choosing the same file again would change nothing.
          event.currentTarget.value = "";
        }}
      />
    </>
  );
}
