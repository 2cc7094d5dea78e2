/*
 * Edits a brand colour in two linked inputs, a picker and a text field. The parent owns the
 * colour; the text field keeps its own draft, so that half-typed text can stand without reaching
 * the parent. A draft that normalizes to a colour is passed on at once, and leaving the field puts
 * the parent's value back.
 */
import { useEffect, useId, useState } from "react";
import { normalizeBrandColor } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { SelectFieldShell } from "#ui/fields";
import { Button, Input } from "#ui/foundation";

/** The platform's own navy, until a fleet has chosen. */
const DEFAULT_COLOR = "#192338";

type BrandColorInputProps = {
  /** Such as "#1d4ed8", or empty. */
  value: string;
  disabled?: boolean;
  label: string;
  helper: string;
  resetLabel: string;
  onChange: (color: string) => void;
};

/** Takes a colour from a picker or as text. Only whole colours are passed on. */
export function BrandColorInput({
  value,
  disabled = false,
  label,
  helper,
  resetLabel,
  onChange,
}: BrandColorInputProps) {
  const t = useTranslations("settingsPage.organization.form");
  const id = useId();
  // What stands in the text field, which may be no colour yet, such as "#1d4".
  const [text, setText] = useState(value);
  // Follows the parent's value, so a colour from the picker or a reset shows in the text field
  // too. While a draft isn't passed on, the value stays the same and the draft is left alone.
  useEffect(() => setText(value), [value]);

  function type(next: string): void {
    // The draft is kept as typed, before trimming, or the field would fight the user's typing.
    setText(next);
    const typed = next.trim();
    // The hash may be left out: "1d4ed8" is read as "#1d4ed8".
    const color = normalizeBrandColor(typed.startsWith("#") ? typed : `#${typed}`);
    // An emptied field is passed on as well, so the colour can be cleared by deleting the text.
    // Other text without a usable colour stays in the draft.
    if (color || !typed) onChange(color);
  }

  return (
    <SelectFieldShell id={id} label={label} helperText={helper}>
      {({ "aria-describedby": describedBy }) => (
        <div className="flex items-center gap-2">
          <input
            type="color"
            aria-label={t("brandColorPick")}
            value={value || DEFAULT_COLOR}
            disabled={disabled}
            onChange={({ target }) => onChange(normalizeBrandColor(target.value))}
            className="h-10 w-12 shrink-0 cursor-pointer rounded-md border border-input bg-white p-1 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:cursor-not-allowed disabled:opacity-60"
          />
          <Input
            id={id}
            size="sm"
            aria-describedby={describedBy}
            placeholder={DEFAULT_COLOR}
            maxLength={7}
            spellCheck={false}
            autoComplete="off"
            value={text}
            disabled={disabled}
            onChange={({ target }) => type(target.value)}
            onBlur={() => setText(value)}
            className="w-28 font-mono"
          />
          {value && (
            <Button type="button" variant="ghost" size="chat" disabled={disabled} onClick={() => onChange("")}>
              {resetLabel}
            </Button>
          )}
        </div>
      )}
    </SelectFieldShell>
  );
}
