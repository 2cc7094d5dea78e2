/*
 * Renders a euro amount field with an info popover beside it; it keeps no state of its own and
 * hands every change to the caller.
 */
import { MoneyInput } from "#ui/fields";
import { InfoPopover } from "#ui/overlays";

type AssignPriceFieldProps = {
  id: string;
  label: string;
  /** Who gets to see the price. */
  info: string;
  infoLabel: string;
  infoTitle: string;
  /** In euros. */
  value: number | "";
  /**
   * The empty string is distinct from a price of 0, so callers have to rule it out before they
   * calculate.
   */
  onChange: (value: number | "") => void;
};

/** What whoever drives gets for an order. */
export function AssignPriceField({ id, label, info, infoLabel, infoTitle, value, onChange }: AssignPriceFieldProps) {
  return (
    <div className="flex items-end gap-1">
      <div className="w-56">
        <MoneyInput id={id} label={label} size="sm" currency="EUR" value={value} onChange={onChange} />
      </div>
      <span className="flex h-10 items-center">
        <InfoPopover label={infoLabel} title={infoTitle}>
          <p>{info}</p>
        </InfoPopover>
      </span>
    </div>
  );
}
