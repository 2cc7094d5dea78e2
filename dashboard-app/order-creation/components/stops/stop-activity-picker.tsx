/*
 * Shows the choice between loading and unloading as a menu button and hands a new choice to the
 * caller. One table supplies the icons and texts of both the button and the menu items. The
 * component keeps no copy of the choice, so the button changes only once the caller passes a new
 * value.
 */
import { ChevronDown, PackageMinus, PackagePlus } from "lucide-react";
import type { StopActivityChoice } from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuChoiceItem,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuTrigger,
} from "#ui/overlays";

/**
 * The value indexes this table directly, so each choice needs an entry. A third one would also
 * have to join the menu's array and the onValueChange test, which turns whatever is not "load"
 * into "unload".
 */
const ACTIVITIES = {
  load: { icon: PackagePlus, title: "activityLoad", hint: "activityLoadHint" },
  unload: { icon: PackageMinus, title: "activityUnload", hint: "activityUnloadHint" },
} as const;

type StopActivityPickerProps = {
  value: StopActivityChoice;
  onChange: (activity: StopActivityChoice) => void;
  className?: string;
};

/** Whether goods come on board or are handed over at a stop on the way. */
export function StopActivityPicker({ value, onChange, className }: StopActivityPickerProps) {
  const t = useTranslations("orderStopList");
  // Renamed with a capital because JSX takes a lowercase tag for an HTML element.
  const { icon: Icon, title } = ACTIVITIES[value];
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`${t("activity")}: ${t(title)}`}
        className={cn(
          "flex h-8 items-center gap-1.5 rounded-md px-2 font-medium text-trovela-navy text-xs outline-none",
          "hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue",
          className,
        )}
      >
        <Icon aria-hidden="true" className="size-4" />
        {t(title)}
        <ChevronDown aria-hidden="true" className="size-3 text-trovela-grey" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup value={value} onValueChange={(next) => onChange(next === "load" ? "load" : "unload")}>
          {(["load", "unload"] as const).map((activity) => (
            <DropdownMenuChoiceItem
              key={activity}
              value={activity}
              icon={ACTIVITIES[activity].icon}
              title={t(ACTIVITIES[activity].title)}
              description={t(ACTIVITIES[activity].hint)}
              closeOnClick
            />
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
