/*
 * Provides the common look of the toolbar controls and a dropdown that filters a list by one
 * property. FilterMenu keeps no state of its own: the current value and the optional extra switch
 * come in as props, and each pick goes straight back through a callback. The menu's parts are
 * loaded late, and LateTrigger passes them to the render function together with the props for the
 * trigger.
 */
import { ChevronDown } from "lucide-react";
import { cn } from "#ui/foundation";
import { LateTrigger, loadDropdownMenu } from "#ui/overlays";

/** The look of everything in the row above a list. */
export const toolbarControl = cn(
  "flex h-(--control-tool) shrink-0 items-center gap-2 whitespace-nowrap rounded-md bg-white px-3 text-sm shadow-xs",
  "outline-none transition-colors hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
  "data-popup-open:ring-2 data-popup-open:ring-trovela-navy",
);

/**
 * Choice is the union of the permitted values, so value, choices and onChoose must agree on it.
 */
type FilterMenuProps<Choice extends string> = {
  /** What the button says: the filter and its choice. */
  label: string;
  /**
   * Has to equal the value of one of the choices for that item to be marked.
   */
  value: Choice;
  /**
   * The values serve as React keys too and must be unique.
   */
  choices: readonly { value: Choice; title: string }[];
  /**
   * The menu reports a plain value that is cast to Choice, which holds because the items are built
   * from choices alone.
   */
  onChoose: (choice: Choice) => void;
  /** A further filter of the same subject, on or off. */
  option?: { title: string; isOn: boolean; onTurn: (isOn: boolean) => void } | undefined;
};

/** Narrows a list by one property. */
export function FilterMenu<Choice extends string>({
  label,
  value,
  choices,
  onChoose,
  option,
}: FilterMenuProps<Choice>) {
  // Both kinds of item close the menu on click, so changing the choice and the extra switch takes
  // two openings.
  return (
    <LateTrigger
      load={loadDropdownMenu}
      popup="menu"
      button={{
        className: toolbarControl,
        children: (
          <>
            {label}
            <ChevronDown aria-hidden="true" className="size-4 text-trovela-grey" />
          </>
        ),
      }}
    >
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
