/*
 * Shows the picked choice on a trigger that opens the list in a popover or a bottom sheet, next to
 * a button that clears it. Only `isOpen` is kept here, shared by both presentations; the choice
 * belongs to the caller, comes in as `value` and goes out through `onChange`. Selecting and
 * navigating both close the overlay before the caller is told.
 */
import { ChevronDown, X } from "lucide-react";
import { useState } from "react";
import { type DispatchChoice, NO_DISPATCH_CHOICE } from "#app/orders/favorites";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { BottomSheet, Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { ChoiceText, DispatchChoiceList, type DispatchChoiceListProps } from "./dispatch-choice-list";
import { useDispatchChoiceItems } from "./use-dispatch-choice-items";

type DispatchChoicePickerProps = Omit<DispatchChoiceListProps, "onSelect"> & {
  onChange: (choice: DispatchChoice) => void;
  presentation: "popover" | "sheet";
  disabled?: boolean;
};

/** Says who is asked first for an order; without a choice, everybody nearby is. */
export function DispatchChoicePicker({ onChange, presentation, disabled = false, ...list }: DispatchChoicePickerProps) {
  const t = useTranslations("dispatchChoice");
  const [isOpen, setOpen] = useState(false);
  // Undefined also when `value` names somebody who is not among the options. The picker then looks
  // as if nothing were picked, though `value` itself is unchanged.
  const item = useDispatchChoiceItems(list.options).picked(list.value);

  // `onNavigate` must stand after the spread, since it replaces the caller's own, which would
  // leave the overlay open.
  const choices = (
    <DispatchChoiceList
      {...list}
      onSelect={(choice) => {
        setOpen(false);
        onChange(choice);
      }}
      onNavigate={(href) => {
        setOpen(false);
        list.onNavigate(href);
      }}
    />
  );
  // Shared by the popover's trigger and the plain button of the sheet. `as const` keeps the type
  // from widening to `string`, which a button does not accept.
  const trigger = {
    type: "button" as const,
    disabled,
    className: cn(
      "flex min-h-13 w-full min-w-0 flex-1 items-center gap-3 rounded-field px-3 py-2 text-start",
      "disabled:opacity-60",
    ),
    children: item ? (
      <ChoiceText item={item} />
    ) : (
      <>
        <span className="flex-1 font-medium text-[15px]">{t("title")}</span>
        <span className="text-sm text-trovela-grey">{t("optional")}</span>
        <ChevronDown aria-hidden="true" className="size-4 text-trovela-grey" />
      </>
    ),
  };

  // Once something is picked, its name fills the trigger and the title moves above it. The
  // clearing button stands beside the trigger, as a button must not contain another.
  return (
    <div className="flex flex-col gap-2">
      {item && <h4 className="font-medium text-[15px]">{t("title")}</h4>}
      <div className="flex items-center rounded-field border border-trovela-creme-dark">
        {presentation === "popover" ? (
          <Popover open={isOpen} onOpenChange={setOpen}>
            <PopoverTrigger {...trigger} />
            <PopoverContent align="start" className="w-(--anchor-width) p-2">
              {choices}
            </PopoverContent>
          </Popover>
        ) : (
          <>
            <button {...trigger} aria-haspopup="dialog" aria-expanded={isOpen} onClick={() => setOpen(true)} />
            <BottomSheet open={isOpen} onOpenChange={setOpen} title={t("title")} className="max-h-[80dvh]">
              {choices}
            </BottomSheet>
          </>
        )}
        {item && (
          <Button
            variant="ghost"
            size="icon"
            className="me-1 size-9 shrink-0"
            aria-label={t("clear")}
            title={t("clear")}
            disabled={disabled}
            onClick={() => onChange(NO_DISPATCH_CHOICE)}
          >
            <X aria-hidden="true" />
          </Button>
        )}
      </div>
    </div>
  );
}
