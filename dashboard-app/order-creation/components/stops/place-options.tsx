import { Building2, Clock3, House, MapPin, Star } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import type { PlacePrediction, PlaceSuggestion } from "#app/runtime";
import { cn, Spinner } from "#ui/foundation";

/** A place that the search offers: one that the user knows, or one that the map has found. */
export type PlaceOption = PlaceSuggestion | (PlacePrediction & { source: "found" });

export const placeOptionKey = (option: PlaceOption): string =>
  option.source === "found" ? option.placeId : `${option.source}-${option.id}`;

function optionIcon(option: PlaceOption) {
  if (option.source === "recent") return Clock3;
  if (option.source === "found") return option.isBusiness ? Building2 : MapPin;
  return { home: House, work: Building2, custom: Star }[option.savedKind];
}

type PlaceOptionListProps = {
  id: string;
  label: string;
  options: readonly PlaceOption[];
  /** The one that the arrow keys have reached. */
  activeIndex: number;
  /** The one whose position is being looked up. */
  pickingKey: string | undefined;
  /** Says why there is nothing to choose. */
  notice: ReactNode;
  onPick: (option: PlaceOption) => void;
};

export const placeOptionId = (listId: string, index: number) => `${listId}-${index}`;

/** The places below an address. The field keeps the focus all the while. */
export function PlaceOptionList({ id, label, options, activeIndex, pickingKey, notice, onPick }: PlaceOptionListProps) {
  const active = useRef<HTMLButtonElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another place has become the active one.
  useEffect(() => {
    active.current?.scrollIntoView({ block: "nearest" });
  }, [activeIndex]);

  return (
    <>
      <div role="listbox" id={id} aria-label={label}>
        {options.map((option, index) => {
          const Icon = optionIcon(option);
          const key = placeOptionKey(option);
          return (
            <button
              key={key}
              ref={index === activeIndex ? active : undefined}
              type="button"
              role="option"
              id={placeOptionId(id, index)}
              tabIndex={-1}
              aria-selected={index === activeIndex}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => onPick(option)}
              className={cn(
                "flex w-full items-center gap-3 rounded-md px-3 py-2 text-start hover:bg-trovela-surface",
                index === activeIndex && "bg-trovela-surface",
              )}
            >
              {key === pickingKey ? (
                <Spinner className="size-4 shrink-0" />
              ) : (
                <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
              )}
              <span className="min-w-0">
                <span className="block truncate font-medium text-sm">{option.title}</span>
                {option.subtitle && <span className="block truncate text-trovela-grey text-xs">{option.subtitle}</span>}
              </span>
            </button>
          );
        })}
      </div>
      {notice}
    </>
  );
}
