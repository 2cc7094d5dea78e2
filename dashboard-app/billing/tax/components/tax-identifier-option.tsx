/*
 * Draws a bordered card with a checkbox whose extra content is rendered only while it is ticked,
 * and a link-like button that opens two translated paragraphs in a popover. The card keeps no
 * state: the parent passes `checked` in and hears of a click through `onCheckedChange`, so nothing
 * changes on screen until the parent renders it again with the new value.
 */
import { type ReactNode, type Ref, useId } from "react";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";

type TaxIdentifierOptionProps = {
  checked: boolean;
  onCheckedChange: (isChecked: boolean) => void;
  disabled: boolean;
  label: string;
  hint: string;
  /**
   * Hands the underlying checkbox button to the parent, for instance to move focus to it.
   */
  checkboxRef?: Ref<HTMLButtonElement>;
  /** The number itself, shown once it is ticked. */
  children: ReactNode;
};

/** One of the numbers that a company may have. */
export function TaxIdentifierOption({
  checked,
  onCheckedChange,
  disabled,
  label,
  hint,
  checkboxRef,
  children,
}: TaxIdentifierOptionProps) {
  // Generated for each card, so two cards on one page do not share ids. The `-name` and `-hint`
  // suffixes give the checkbox a short name and a separate description; without them the wrapping
  // label would make both texts its name.
  const id = useId();
  return (
    <div
      className={cn(
        "flex flex-col gap-4 rounded-xl border bg-white p-4",
        checked ? "border-trovela-navy" : "border-trovela-creme-dark",
      )}
    >
      <label htmlFor={id} className="-m-4 flex items-start gap-3 p-4">
        <Checkbox
          ref={checkboxRef}
          id={id}
          checked={checked}
          disabled={disabled}
          onCheckedChange={onCheckedChange}
          aria-labelledby={`${id}-name`}
          aria-describedby={`${id}-hint`}
          className="mt-0.5"
        />
        <span className="min-w-0">
          <span id={`${id}-name`} className="block font-semibold text-sm">
            {label}
          </span>
          <span id={`${id}-hint`} className="text-trovela-grey text-xs">
            {hint}
          </span>
        </span>
      </label>
      {checked && children}
    </div>
  );
}

/** Says on which letters the numbers stand. */
export function TaxIdentifierSourcesPopover() {
  const t = useTranslations("taxEvidence.identifiers");
  return (
    <Popover>
      <PopoverTrigger className="self-start rounded-sm font-medium text-sm text-trovela-blue underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
        {t("whereToFind")}
      </PopoverTrigger>
      <PopoverContent side="bottom" align="start" className="flex max-w-80 flex-col gap-2 p-4 text-sm">
        <p>{t("taxNumberSource")}</p>
        <p>{t("vatIdSource")}</p>
      </PopoverContent>
    </Popover>
  );
}
