/*
 * Shows values as removable chips, followed by a text field for the next one. It holds neither
 * chips nor draft: keys, pasting and leaving the field only call back, and the caller answers with
 * new props. The caller therefore has to empty the draft after a commit, or leaving the field
 * commits the same text again.
 */
import { X } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { cn } from "#ui/foundation";

/**
 * The id is both the React key and what removal reports, so it has to be unique among the chips.
 */
export type ChipInputChip = { id: string; label: string; icon?: ReactNode; invalid?: boolean };

export type ChipInputProps = {
  chips: readonly ChipInputChip[];
  /** The text that is still being typed. */
  draft: string;
  onDraftChange: (draft: string) => void;
  /** Receives text to turn into chips; splitting and checking it is the caller's. */
  onCommit: (text: string) => void;
  onRemoveChip: (id: string) => void;
  /**
   * Called for Backspace in an empty field, even when there are no chips.
   */
  onRemoveLast: () => void;
  removeChipLabel: (chip: ChipInputChip) => string;
  id?: string;
  /**
   * Shows only while there are no chips.
   */
  placeholder?: string;
  disabled?: boolean;
  autoFocus?: boolean;
  /**
   * Styles the frame, whereas id, autoFocus and the ARIA attributes go to the text field.
   */
  className?: string;
  "aria-label"?: string;
  "aria-describedby"?: string;
};

const COMMIT_KEYS = ["Enter", ",", ";"];

/** Collects several short values, such as e-mail addresses, in one field. */
export function ChipInput({
  chips,
  draft,
  onDraftChange,
  onCommit,
  onRemoveChip,
  onRemoveLast,
  removeChipLabel,
  placeholder,
  disabled = false,
  className,
  ...field
}: ChipInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const commitDraft = () => {
    // Trimming only decides whether there is anything to commit; the text goes out as typed,
    // spaces included.
    if (draft.trim()) onCommit(draft);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the frame only passes the focus on to its field.
    <div
      onMouseDown={(event) => {
        // Presses on a chip, its button or the field bubble up to here and keep their own effect.
        if (event.target !== event.currentTarget) return;
        // Without this the browser would take the focus from the field on a press, and the blur
        // would commit the draft.
        event.preventDefault();
        input.current?.focus();
      }}
      className={cn(
        "flex min-h-11 w-full cursor-text flex-wrap items-center gap-1.5 rounded-md border border-input bg-white px-2 py-1.5 text-sm",
        "focus-within:ring-2 focus-within:ring-ring focus-within:ring-offset-1",
        disabled && "cursor-not-allowed opacity-60",
        className,
      )}
    >
      {chips.map((chip) => (
        <span
          key={chip.id}
          className={cn(
            "inline-flex max-w-full cursor-default items-center gap-1.5 rounded-full px-2.5 py-1 text-xs",
            chip.invalid
              ? "border border-red-border bg-red-surface text-red-text"
              : "bg-trovela-creme/60 text-trovela-navy",
          )}
        >
          {chip.icon}
          <span className="truncate">{chip.label}</span>
          <button
            type="button"
            aria-label={removeChipLabel(chip)}
            disabled={disabled}
            onClick={() => onRemoveChip(chip.id)}
            className={cn(
              "rounded-full outline-none transition-colors focus-visible:ring-2 focus-visible:ring-ring",
              chip.invalid ? "text-red-progress hover:text-red-text" : "text-trovela-grey hover:text-trovela-navy",
            )}
          >
            <X aria-hidden="true" className="size-3.5" />
          </button>
        </span>
      ))}
      <input
        {...field}
        ref={input}
        type="text"
        value={draft}
        disabled={disabled}
        placeholder={chips.length === 0 ? placeholder : undefined}
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        onChange={(event) => onDraftChange(event.target.value)}
        onKeyDown={(event) => {
          // Enter also ends a word in Japanese or Chinese; that word is not finished yet.
          if (event.nativeEvent.isComposing) return;
          if (COMMIT_KEYS.includes(event.key)) {
            // Keeps Enter from sending a surrounding form and the separators out of the draft,
            // even if there is nothing to commit.
            event.preventDefault();
            commitDraft();
          } else if (event.key === "Backspace" && draft === "") {
            onRemoveLast();
          }
        }}
        onBlur={commitDraft}
        onPaste={(event) => {
          event.preventDefault();
          // Pasted text continues the draft: "an" and "na; bob" go out together as "anna; bob".
          // Blank text is not held back here.
          onCommit(draft + event.clipboardData.getData("text/plain"));
        }}
        className="min-w-32 flex-1 bg-transparent p-0.5 outline-none placeholder:text-trovela-grey disabled:cursor-not-allowed"
      />
    </div>
  );
}
