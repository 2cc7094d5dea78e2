/*
 * Renders the offered extras as rows and turns each click into a new selection. A row picks its
 * control from the kind of extra: a plain checkbox, a select for one option, a group of checkboxes
 * for several, or a stepper for a quantity. The controls report a choice to the row's onChoose,
 * the list passes it through setExtra with the current state, and the result goes up to the
 * caller. No selection is kept here, so what is shown follows the state that comes back down.
 */
import { Minus, Plus } from "lucide-react";
import { useId } from "react";
import { formatMoney, withSign } from "#app/runtime";
import type { WaitingTerms } from "#sdk/gen/orders/v1/order_pb";
import { ExtraType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { cn, Skeleton } from "#ui/foundation";
import {
  isCountedExtra,
  type OfferedExtra,
  selectedExtrasTotalCents,
  setExtra,
  takesOneOption,
} from "../rules/extras-selection";
import type { PlaceOrderExtras, SelectedPlaceOrderExtra } from "../rules/place-order-extras";
import { WaitingTime } from "./waiting-time";

/**
 * Passed in as finished texts, so the list can be used with other wording than that of
 * useExtrasLabels.
 */
export type ExtrasListLabels = Record<
  "heading" | "loading" | "loadFailed" | "required" | "quantity" | "selectionAdjusted",
  string
>;

type ExtrasListProps = {
  /**
   * Undefined means not loaded, which shows placeholders unless isError is set. An empty array is
   * a loaded offer without extras and shows no rows.
   */
  extras: readonly OfferedExtra[] | undefined;
  isLoading: boolean;
  isError: boolean;
  /**
   * The selection is looked up by extra id, so an entry whose extra is not offered has no row.
   */
  state: PlaceOrderExtras;
  onChange: (extras: PlaceOrderExtras) => void;
  /** Something that was chosen is no longer offered. */
  isAdjusted?: boolean;
  disabled?: boolean;
  labels: ExtrasListLabels;
  waitingFreeMinutes?: number | undefined;
  waitingTerms?: WaitingTerms | undefined;
};

/** What can be booked with a vehicle: one row for each extra, its price at the end. */
export function ExtrasList({
  extras,
  isLoading,
  isError,
  state,
  onChange,
  isAdjusted = false,
  disabled = false,
  labels,
  ...waiting
}: ExtrasListProps) {
  const headingId = useId();
  // Sorting makes a copy, because the array belongs to the caller and must not be reordered in
  // place.
  const rows = extras?.toSorted((a, b) => a.sortOrder - b.sortOrder) ?? [];
  return (
    <section aria-labelledby={headingId} aria-busy={isLoading}>
      <h3 id={headingId} className="sr-only">
        {labels.heading}
      </h3>
      {isAdjusted && (
        <p role="status" className="mb-3 rounded-lg border border-amber-border bg-amber-surface p-3 text-sm">
          {labels.selectionAdjusted}
        </p>
      )}
      {isError && (
        <p role="alert" className="text-destructive text-sm">
          {labels.loadFailed}
        </p>
      )}
      {!isError && !extras && (
        <div role="status" className="flex flex-col gap-2">
          <span className="sr-only">{labels.loading}</span>
          <Skeleton className="h-10" />
          <Skeleton className="h-10" />
        </div>
      )}
      <ul className="[&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {rows.map((extra) => (
          <ExtraRow
            key={extra.id}
            extra={extra}
            selected={state.selected[extra.id]}
            onChoose={(choice) => onChange(setExtra(state, extra, choice))}
            disabled={disabled}
            labels={labels}
          />
        ))}
      </ul>
      <WaitingTime {...waiting} />
    </section>
  );
}

type ExtraRowProps = {
  extra: OfferedExtra;
  selected: SelectedPlaceOrderExtra | undefined;
  /**
   * The rows send false to remove the extra, true to add a plain one, or an object with the new
   * quantity or option ids.
   */
  onChoose: (choice: Parameters<typeof setExtra>[2]) => void;
  disabled: boolean;
  labels: ExtrasListLabels;
};

/**
 * One extra with its control and price. An unselected extra shows its override price, or its base
 * price if the override is missing or 0. A selected one shows the computed total for this row
 * alone, which is why a selection with a single entry is built for it.
 */
function ExtraRow({ extra, selected, onChoose, disabled, labels }: ExtraRowProps) {
  const locale = useLocale();
  // Ties the label to the checkbox, the select or the quantity output. The checkboxes of a
  // multiple choice have labels of their own and do not use it.
  const id = useId();
  // Once it is chosen, what it adds, with its options and as often as it is wanted.
  const priceCents = selected
    ? selectedExtrasTotalCents({ selected: { [extra.id]: selected } }, [extra])
    : extra.priceOverrideCents || extra.basePriceCents;
  // A price of 0 leaves the column empty instead of showing a plus sign with nothing to add.
  const price = priceCents > 0 ? withSign("+", formatMoney(priceCents, "EUR", locale)) : undefined;
  // An extra that is neither counted nor has options is a simple yes or no, and just that kind
  // gets the leading checkbox. A required one cannot be changed there.
  const needsControl = isCountedExtra(extra) || extra.options.length > 0;
  return (
    <li className="flex min-h-12 flex-wrap items-center gap-x-3 gap-y-1 py-1.5">
      {!needsControl && (
        <Checkbox
          id={id}
          checked={selected !== undefined}
          disabled={disabled || extra.required}
          onCheckedChange={(checked) => onChoose(checked)}
        />
      )}
      <label htmlFor={id} className={cn("min-w-0 flex-1 text-sm", !needsControl && !disabled && "cursor-pointer")}>
        <span className="font-medium">{extra.name}</span>
        {extra.required && <span className="ms-2 text-trovela-grey text-xs">{labels.required}</span>}
        {extra.description && <span className="block text-trovela-grey text-xs">{extra.description}</span>}
      </label>
      {takesOneOption(extra) && (
        <OptionSelect id={id} extra={extra} selected={selected} onChoose={onChoose} disabled={disabled} />
      )}
      {extra.type === ExtraType.SELECT_MANY && (
        <OptionChecks extra={extra} selected={selected} onChoose={onChoose} disabled={disabled} />
      )}
      {isCountedExtra(extra) && (
        <QuantityStepper
          id={id}
          label={`${labels.quantity}: ${extra.name}`}
          name={extra.name}
          value={selected ? (selected.quantity ?? 1) : 0}
          min={extra.required ? 1 : 0}
          max={extra.maxQuantity || Number.POSITIVE_INFINITY}
          onChange={(quantity) => onChoose(quantity > 0 && { quantity })}
          disabled={disabled}
        />
      )}
      <span className="w-20 text-end text-sm text-trovela-grey tabular-nums">{price}</span>
    </li>
  );
}

type OptionProps = Pick<ExtraRowProps, "extra" | "selected" | "onChoose" | "disabled">;

/**
 * Stands for no option, both as the value of the select while nothing is chosen and as the value
 * of its "none" entry.
 */
const NOTHING = "";

/**
 * Choosing an option sends a list with that single id, and choosing "none" sends false, which
 * removes the extra. A required extra does not list "none", so a chosen option can be swapped but
 * not taken back here.
 */
function OptionSelect({ id, extra, selected, onChoose, disabled }: OptionProps & { id: string }) {
  const t = useTranslations("dashboardPlaceOrder.extras");
  const locale = useLocale();
  // Looked up among the options offered now. If the stored id is no longer one of them, the select
  // shows "none" instead of a stale name.
  const chosen = extra.options.find((option) => option.id === selected?.optionIds[0]);
  return (
    <Select
      value={chosen?.id ?? NOTHING}
      disabled={disabled}
      onValueChange={(optionId: string | null) => onChoose(optionId ? { optionIds: [optionId] } : false)}
    >
      <SelectTrigger id={id} size="sm" className="w-52">
        <SelectValue>{chosen?.name ?? t("none")}</SelectValue>
      </SelectTrigger>
      <SelectContent position="popper">
        {!extra.required && <SelectItem value={NOTHING}>{t("none")}</SelectItem>}
        {extra.options.map(({ id: optionId, name, priceDeltaCents }) => (
          <SelectItem key={optionId} value={optionId}>
            {priceDeltaCents ? joinFacts([name, withSign("+", formatMoney(priceDeltaCents, "EUR", locale))]) : name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

/**
 * Each tick sends the complete new list of ids, not just the change. With a and b chosen, ticking
 * c sends a, b, c, and then unticking a sends b, c. Unticking the last one sends an empty list
 * rather than false.
 */
function OptionChecks({ extra, selected, onChoose, disabled }: OptionProps) {
  // An extra that is not selected yet starts from an empty list, so its first tick both selects it
  // and sets the option.
  const chosen = selected?.optionIds ?? [];
  return (
    <fieldset className="flex basis-full flex-wrap gap-x-4 gap-y-2 ps-1" disabled={disabled}>
      <legend className="sr-only">{extra.name}</legend>
      {extra.options.map(({ id, name }) => (
        <label key={id} className="flex cursor-pointer items-center gap-2 text-sm">
          <Checkbox
            checked={chosen.includes(id)}
            disabled={disabled}
            onCheckedChange={(checked) =>
              onChoose({ optionIds: checked ? [...chosen, id] : chosen.filter((other) => other !== id) })
            }
          />
          {name}
        </label>
      ))}
    </fieldset>
  );
}

type QuantityStepperProps = {
  id: string;
  label: string;
  name: string;
  /**
   * The row passes 0 for an extra that is not selected, and 1 for a selected one that carries no
   * quantity.
   */
  value: number;
  /**
   * This is 1 for a required extra, so it cannot be stepped down to 0. For others it is 0, and
   * reaching 0 makes the row send false, which deselects the extra.
   */
  min: number;
  /**
   * The row passes infinity when the extra has no maximum or a maximum of 0, so the plus button is
   * then never stopped by the limit.
   */
  max: number;
  onChange: (value: number) => void;
  disabled: boolean;
};

const stepButton =
  "flex size-8 items-center justify-center rounded-md text-trovela-grey outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-40 [&_svg]:size-4";

/**
 * Steps by one and keeps the range by disabling the buttons, without clamping the value. With min
 * 0 and max 3, a value of 3 disables plus, and minus sends 2. A value already above max is shown
 * as it is and can only be stepped down.
 */
function QuantityStepper({ id, label, name, value, min, max, onChange, disabled }: QuantityStepperProps) {
  const t = useTranslations("dashboardPlaceOrder.extras");
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
    <div role="group" aria-label={label} className="flex items-center rounded-md border border-trovela-creme-dark">
      <button
        type="button"
        aria-label={t("decrease", { name })}
        disabled={disabled || value <= min}
        onClick={() => onChange(value - 1)}
        className={stepButton}
      >
        <Minus aria-hidden="true" />
      </button>
      <output id={id} aria-live="polite" className="min-w-6 text-center font-semibold text-sm tabular-nums">
        {value}
      </output>
      <button
        type="button"
        aria-label={t("increase", { name })}
        disabled={disabled || value >= max}
        onClick={() => onChange(value + 1)}
        className={stepButton}
      >
        <Plus aria-hidden="true" />
      </button>
    </div>
  );
}
