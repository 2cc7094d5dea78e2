/*
 * Lists the stops of a route as radio buttons and reports the chosen one by its position. The
 * component keeps no choice of its own: the parent passes the position in and has to update it
 * after a change. The radio group works with text, so positions become strings on the way in and
 * are checked as numbers on the way out.
 */
import { useId } from "react";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { cn, Label } from "#ui/foundation";
import type { CashStopOption } from "../rules/cash-stop";

type CashStopPickerProps = {
  /**
   * Positions refer to this order; when stops move, the parent has to adapt the value.
   */
  stops: readonly CashStopOption[];
  /** Position of the chosen stop. */
  value: number | undefined;
  /**
   * Called with a whole number from 0 to one less than the number of stops.
   */
  onChange: (index: number) => void;
  /**
   * Appears on the chosen stop alone.
   */
  amountLabel?: string | undefined;
  disabled?: boolean;
};

/**
 * A further kind of stop needs its translation key here.
 */
const KIND_KEYS = { pickup: "stopLabelPickup", dropoff: "stopLabelDropoff", stop: "stopLabelMid" } as const;

/** At which stop the driver takes the cash. */
export function CashStopPicker({ stops, value, onChange, amountLabel, disabled = false }: CashStopPickerProps) {
  const t = useTranslations("cashStop");
  const tStop = useTranslations("orderStopList");
  const id = useId();
  return (
    <div>
      <p id={id} className="mb-2 font-medium text-sm">
        {t("heading")}
      </p>
      <RadioGroup
        aria-labelledby={id}
        value={value === undefined ? "" : String(value)}
        disabled={disabled}
        onValueChange={(text) => {
          // Number("") is 0 and would choose the first stop, so the text itself is tested too.
          // With three stops "2" passes and "3" does not.
          const index = Number(text);
          if (text && Number.isInteger(index) && index >= 0 && index < stops.length) onChange(index);
        }}
      >
        {stops.map((stop, index) => {
          // Stands as the title when a stop has no name; the line below then shows just the
          // address, so the kind is not written twice.
          const kind = tStop(KIND_KEYS[stop.kind]);
          const detail = stop.name ? joinFacts([kind, stop.address]) : stop.address;
          const isOff = disabled || stop.disabled;
          return (
            <Label
              key={stop.key}
              className={cn(
                "flex items-center gap-3 rounded-lg border p-3 font-normal leading-normal",
                value === index ? "border-trovela-navy bg-trovela-surface" : "border-trovela-creme-dark",
                isOff ? "opacity-60" : "cursor-pointer",
              )}
            >
              <RadioGroupItem value={String(index)} disabled={isOff} />
              <span className="min-w-0 flex-1">
                <span className="block font-medium text-sm">
                  {index + 1}. {stop.name || kind}
                </span>
                <span className="block truncate text-trovela-grey text-xs">{detail}</span>
              </span>
              {value === index && amountLabel && <span className="font-semibold tabular-nums">{amountLabel}</span>}
            </Label>
          );
        })}
      </RadioGroup>
    </div>
  );
}
