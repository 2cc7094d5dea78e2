/*
 * Draws the choices as toggle buttons in up to three groups and hands a clicked one to `onSelect`.
 * It keeps no state: `value` decides which button is marked, and the caller has to pass the new
 * value back in. Picture and wording come from `listItem`, and a choice for which that finds
 * nothing is left out. Below the groups, links to the favourites appear only if there is an
 * address for them.
 */
import { Check, Plus, Settings2 } from "lucide-react";
import { choicesEqual, type DispatchChoice, type DispatchChoiceOptions } from "#app/orders/favorites";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { type DispatchChoiceItem, useDispatchChoiceItems } from "./use-dispatch-choice-items";

export type DispatchChoiceListProps = {
  options: DispatchChoiceOptions;
  value: DispatchChoice;
  onSelect: (choice: DispatchChoice) => void;
  /** Where favourites are looked after. */
  favoritesHref?: string;
  /**
   * Receives `favoritesHref` as it is or with `?add=1` appended, so that address must not bring a
   * query of its own.
   */
  onNavigate: (href: string) => void;
};

/** Everybody who can be asked first. */
export function DispatchChoiceList({ options, value, onSelect, favoritesHref, onNavigate }: DispatchChoiceListProps) {
  const t = useTranslations("dispatchChoice");
  const { listItem } = useDispatchChoiceItems(options);
  // The order here is the order on screen, and a group without choices disappears together with
  // its heading. Titles serve as React keys, with an empty one for the first group, so the two
  // translated titles must differ.
  const groups: { title?: string; choices: DispatchChoice[] }[] = [
    { choices: options.allFavorites ? [{ kind: "all_favorites" }] : [] },
    { title: t("favoritesGroup"), choices: options.favorites.map(({ choice }) => choice) },
    { title: t("partnersGroup"), choices: options.partners.map(({ choice }) => choice) },
  ];
  return (
    <div className="flex flex-col gap-1">
      {groups.map(
        ({ title = "", choices }) =>
          choices.length > 0 && (
            <div key={title} className="flex flex-col gap-1">
              {title && <h4 className="px-2 pt-2 font-medium text-trovela-grey text-xs">{title}</h4>}
              {choices.map((choice) => {
                const item = listItem(choice);
                // Compared by content, because the entry for all favourites is a new object on
                // every render and would never be identical to `value`.
                const isSelected = choicesEqual(choice, value);
                return (
                  item && (
                    <button
                      key={item.key}
                      type="button"
                      aria-pressed={isSelected}
                      onClick={() => onSelect(choice)}
                      className={cn(
                        "flex items-center gap-3 rounded-lg p-2 text-start hover:bg-trovela-creme/60",
                        isSelected && "bg-trovela-surface",
                      )}
                    >
                      <ChoiceText item={item} />
                      {isSelected && <Check aria-hidden="true" className="size-4 shrink-0" />}
                    </button>
                  )
                );
              })}
            </div>
          ),
      )}
      {favoritesHref && (
        <div className="mt-1 flex flex-wrap gap-1 border-trovela-creme border-t pt-2">
          <Button variant="ghost" size="chat" onClick={() => onNavigate(favoritesHref)}>
            <Settings2 aria-hidden="true" />
            {t("manageFavorites")}
          </Button>
          <Button variant="ghost" size="chat" onClick={() => onNavigate(`${favoritesHref}?add=1`)}>
            <Plus aria-hidden="true" />
            {t("addFavorite")}
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * Returns a fragment without a box of its own, so whoever uses it must lay out its children in a
 * flex row. The picker's trigger does so too, which keeps a picked choice looking like its entry
 * in the list.
 */
export function ChoiceText({ item: { media, title, hint } }: { item: DispatchChoiceItem }) {
  return (
    <>
      {media}
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate font-medium text-sm">{title}</span>
        <span className="text-trovela-grey text-xs">{hint}</span>
      </span>
    </>
  );
}
