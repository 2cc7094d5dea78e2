import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuChoiceItem,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuTrigger,
} from "#ui/overlays";

/** The look of everything in the row above a list. */
export const toolbarControl = cn(
  "flex h-(--control-tool) shrink-0 items-center gap-2 whitespace-nowrap rounded-md bg-white px-3 text-sm shadow-xs",
  "outline-none transition-colors hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
  "data-popup-open:ring-2 data-popup-open:ring-trovela-navy",
);

type FilterMenuProps<Choice extends string> = {
  /** What the button says: the filter and its choice. */
  label: string;
  value: Choice;
  choices: readonly { value: Choice; title: string }[];
  onChoose: (choice: Choice) => void;
  /** Further filters of the same subject. */
  children?: ReactNode;
};

/** Narrows a list by one property. */
export function FilterMenu<Choice extends string>({
  label,
  value,
  choices,
  onChoose,
  children,
}: FilterMenuProps<Choice>) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger className={toolbarControl}>
        {label}
        <ChevronDown aria-hidden="true" className="size-4 text-trovela-grey" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="min-w-56">
        <DropdownMenuRadioGroup value={value} onValueChange={(choice) => onChoose(choice as Choice)}>
          {choices.map((choice) => (
            <DropdownMenuChoiceItem
              key={choice.value}
              value={choice.value}
              title={choice.title}
              closeOnClick
              className="min-h-9 py-1.5 text-sm"
            />
          ))}
        </DropdownMenuRadioGroup>
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
