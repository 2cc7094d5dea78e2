import { ChevronDown, type LucideIcon } from "lucide-react";
import type { ComponentPropsWithRef } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { LateTrigger, loadDropdownMenu } from "#ui/overlays";
import { toolClass, useToolbarPlace } from "./toolbar-place";

type FilterTrigger = {
  /** What it narrows the list by. */
  name: string;
  /** What is chosen; nothing while the filter lets everything through. */
  choice: string | undefined;
  /** Its sign, which says enough in narrow places as long as nothing is chosen. */
  icon?: LucideIcon;
  /** Elsewhere an arrow takes the sign's place: what opens is a menu. */
  isMenu?: boolean;
};

/** The button of a filter, for `LateTrigger`: always what it narrows by, and what is chosen. */
export function useFilterTrigger({
  name,
  choice,
  icon: Icon,
  isMenu = !Icon,
}: FilterTrigger): ComponentPropsWithRef<"button"> & {
  className: string;
} {
  const t = useTranslations("toolbar");
  const place = useToolbarPlace();
  const text = `${name}: ${choice ?? t("all")}`;
  const isSign = Icon !== undefined && choice === undefined && (place?.room === "narrow" || place?.room === "tight");
  const isShort = place?.room === "tight" && choice !== undefined;
  return {
    "aria-label": isSign ? text : undefined,
    title: isSign || isShort ? text : undefined,
    className: cn(
      toolClass(place),
      "cursor-pointer whitespace-nowrap hover:bg-trovela-surface data-popup-open:border-trovela-navy",
      place?.room === "sheet" ? "h-11 w-full" : isShort ? "max-w-max grow basis-40" : "max-w-56",
    ),
    children: (
      <>
        {Icon && (isSign || !isMenu) && <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />}
        {!isSign && <span className="truncate">{text}</span>}
        {isMenu && !isSign && <ChevronDown aria-hidden="true" className="ms-auto size-4 shrink-0 text-trovela-grey" />}
      </>
    ),
  };
}

type FilterMenuProps<Choice extends string> = {
  /** What it narrows the list by. */
  name: string;
  value: Choice;
  /** The one with the value `all` lets everything through. */
  choices: readonly { value: Choice; title: string }[];
  onChoose: (choice: Choice) => void;
  /** Its sign, which says enough in narrow places as long as nothing is chosen. */
  icon?: LucideIcon;
  disabled?: boolean;
  /** A further filter of the same subject, on or off. */
  option?: { title: string; isOn: boolean; onTurn: (isOn: boolean) => void } | undefined;
};

/** Narrows a list by one property. */
export function FilterMenu<Choice extends string>({
  name,
  value,
  choices,
  onChoose,
  icon,
  disabled,
  option,
}: FilterMenuProps<Choice>) {
  const chosen = value === "all" ? undefined : choices.find((choice) => choice.value === value);
  const button = useFilterTrigger({ name, choice: chosen?.title, isMenu: true, ...(icon && { icon }) });
  return (
    <LateTrigger load={loadDropdownMenu} popup="menu" button={{ ...button, disabled }}>
      {(menu, trigger) => (
        <menu.DropdownMenu>
          <menu.DropdownMenuTrigger {...trigger} />
          <menu.DropdownMenuContent align="start" className="min-w-56">
            <menu.DropdownMenuRadioGroup value={value} onValueChange={(choice) => onChoose(choice as Choice)}>
              {choices.map((choice) => (
                <menu.DropdownMenuChoiceItem
                  key={choice.value}
                  value={choice.value}
                  title={choice.title}
                  closeOnClick
                  className="min-h-9 py-1.5 text-sm"
                />
              ))}
            </menu.DropdownMenuRadioGroup>
            {option && (
              <>
                <menu.DropdownMenuSeparator />
                <menu.DropdownMenuCheckboxItem
                  checked={option.isOn}
                  onCheckedChange={option.onTurn}
                  closeOnClick
                  className="h-9 min-h-9 text-sm"
                >
                  {option.title}
                </menu.DropdownMenuCheckboxItem>
              </>
            )}
          </menu.DropdownMenuContent>
        </menu.DropdownMenu>
      )}
    </LateTrigger>
  );
}
