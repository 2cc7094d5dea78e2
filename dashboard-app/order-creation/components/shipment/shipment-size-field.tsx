/*
 * Edits three sizes of a shipment item in one frame that behaves like a single field. Typed text
 * passes through spreadSizes, which may fill several sides and name the one to go to, and is then
 * reported as a patch with plain numbers. The item belongs to the caller; only the raw text of the
 * side being typed is kept here.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from "react";
import { type ShipmentItem, type SizeCm, spreadSizes } from "#app/order-creation";
import { localNumber, plainNumber } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { shipmentCaption, shipmentFrame, shipmentFrameBorder, shipmentInput } from "./shipment-field";

const SIDES = [
  { field: "lengthCm", name: "length" },
  { field: "widthCm", name: "width" },
  { field: "heightCm", name: "height" },
] as const;

type ShipmentSizeFieldProps = {
  label: string;
  item: ShipmentItem;
  /** Assumed while no size is entered. */
  estimate?: SizeCm | undefined;
  invalid: boolean;
  onBlur: () => void;
  onChange: (patch: Partial<ShipmentItem>) => void;
};

/** Length, width and height as one field: typing "120x80" or a blank moves on by itself. */
export function ShipmentSizeField({ label, item, estimate, invalid, onBlur, onChange }: ShipmentSizeFieldProps) {
  const t = useTranslations("transportChoice.shipment");
  const locale = useLocale();
  /** What stands in a side as somebody types it. */
  const [entry, setEntry] = useState<{ field: keyof ShipmentItem; text: string } | null>(null);
  // Same order as SIDES, so an index means the same side in both.
  const inputs = useRef<(HTMLInputElement | null)[]>([]);
  // The raw text wins only for the side being typed. Without it, each key press would put the
  // locale's formatted number in place of what was typed.
  const sides = SIDES.map((side) => ({
    ...side,
    text: entry?.field === side.field ? entry.text : localNumber(item[side.field], locale),
  }));

  function focusInput(index: number, caret: "all" | "end" = "end"): void {
    const input = inputs.current[index];
    if (!input) return;
    input.focus();
    if (caret === "all") input.select();
    else input.setSelectionRange(input.value.length, input.value.length);
  }

  // Without a focusIndex the side stays in use and its raw text is kept. With one, the entry is
  // cleared, and the next side is selected whole so that typing replaces its old value.
  function type(index: number, typed: string): void {
    const { patch, focusIndex } = spreadSizes(typed, index);
    const field = SIDES[index]?.field;
    setEntry(field && focusIndex === undefined ? { field, text: patch[field] ?? "" } : null);
    // Text that cannot be read as a number is stored as typed instead of being lost; the input
    // then carries data-unread.
    const sizes = Object.entries(patch).map(([name, text]) => [name, plainNumber(text, locale) ?? text]);
    onChange(Object.fromEntries(sizes));
    if (focusIndex !== undefined) focusInput(focusIndex, "all");
  }

  // Lets Backspace and the arrow keys cross from side to side as in one text. A selection blocks
  // the arrows, since both of its ends must be at the edge.
  function handleKey(event: KeyboardEvent<HTMLInputElement>, index: number): void {
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    const isAt = (caret: number) => selectionStart === caret && selectionEnd === caret;
    const goesBack = (event.key === "Backspace" && !value) || (event.key === "ArrowLeft" && isAt(0));
    const goesOn = event.key === "ArrowRight" && isAt(value.length);
    // At the end of the width (index 1), ArrowRight gives 2, the height. A step off either end
    // gives -1 or 3, where no input exists, so the key keeps its normal effect.
    const next = goesBack ? index - 1 : goesOn ? index + 1 : -1;
    if (!inputs.current[next]) return;
    // Otherwise the key would still act after the focus has moved, and Backspace could delete a
    // digit of the side just reached.
    event.preventDefault();
    focusInput(next);
  }

  function pressFrame(event: PointerEvent): void {
    if (event.target instanceof HTMLInputElement) return;
    event.preventDefault();
    // A press beside the inputs goes to the first blank side: with length 120 and no width, that
    // is index 1. With all sides filled it goes to the height.
    const empty = SIDES.findIndex(({ field }) => !item[field].trim());
    focusInput(empty === -1 ? SIDES.length - 1 : empty);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
    <div
      role="group"
      aria-label={label}
      onPointerDown={pressFrame}
      onBlur={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget)) onBlur();
      }}
      className={cn(shipmentFrame, shipmentFrameBorder(invalid), "cursor-text")}
    >
      <span className={shipmentCaption}>{label}</span>
      <span dir="ltr" className="flex items-baseline gap-0.5 text-sm text-trovela-grey">
        {sides.map(({ field, name, text }, index) => (
          <span key={field} className="contents">
            {index > 0 && <span aria-hidden="true">×</span>}
            <input
              ref={(input) => {
                inputs.current[index] = input;
              }}
              inputMode="decimal"
              autoComplete="off"
              aria-label={t(name)}
              aria-invalid={invalid || undefined}
              placeholder={estimate ? Number(estimate[name]).toLocaleString(locale, { useGrouping: false }) : undefined}
              data-unread={(text.trim() !== "" && plainNumber(text, locale) === undefined) || undefined}
              value={text}
              onChange={(event) => type(index, event.target.value)}
              onBlur={() => setEntry(null)}
              onKeyDown={(event) => handleKey(event, index)}
              className={cn(shipmentInput, "text-center text-trovela-navy")}
            />
          </span>
        ))}
      </span>
    </div>
  );
}
