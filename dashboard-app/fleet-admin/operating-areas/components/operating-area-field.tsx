/*
 * Edits one area, either a whole region or a list of single places, through a group of cards. The
 * area belongs to the parent: picking or removing a place builds a new area and hands it up
 * through `onChange`. The search for places appears under the cards only when the places card is
 * chosen, and it passes each pick upwards without keeping it.
 */
import { X } from "lucide-react";
import { useId } from "react";
import { ChoiceCardGroup } from "#app/fleet-admin/tariffs";
import { requestPlaceAutocomplete } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Combobox, ComboboxContent, ComboboxEmpty, ComboboxInput, ComboboxItem, ComboboxList } from "#ui/fields";
import {
  addOperatingPlace,
  MAX_OPERATING_PLACES,
  type OperatingArea,
  removeOperatingPlace,
} from "../rules/operating-areas";
import type { OperatingPlaceOption } from "../rules/region-search";
import { useOperatingAreaScope } from "../state/use-operating-area-scope";
import { usePlaceSearch } from "../state/use-place-search";

type OperatingAreaFieldProps = {
  label: string;
  area: OperatingArea;
  disabled: boolean;
  onChange: (area: OperatingArea) => void;
};

/** One side of a fleet's areas: a whole region, or places that somebody picks. */
export function OperatingAreaField({ label, area, disabled, onChange }: OperatingAreaFieldProps) {
  const t = useTranslations("operatingAreas");
  const id = useId();
  // The chosen card comes from the hook and not straight from the area, and it may be missing as
  // long as nothing has been chosen.
  const { scope, select, keepPlacesSelected } = useOperatingAreaScope(area, onChange);
  // The search field disappears once the list has reached the maximum or the field is disabled, so
  // no further place can be picked. The places already chosen stay visible either way, and
  // removing one from a full list brings the search back.
  return (
    <section className="flex min-w-0 flex-col gap-3 text-sm">
      <h3 className="font-semibold text-base">{label}</h3>
      <ChoiceCardGroup
        // No card is chosen while nothing has been said.
        value={scope ?? ("" as "places")}
        idPrefix={id}
        aria-label={label}
        disabled={disabled}
        options={[
          { id: "germany", label: t("germany") },
          { id: "europe", label: t("europe") },
          { id: "places", label: t("specific") },
        ]}
        onValueChange={select}
      />
      {scope === "places" && (
        <>
          {area.places.length < MAX_OPERATING_PLACES && !disabled && (
            <PlaceField onPick={(place) => onChange(addOperatingPlace(area, place))} />
          )}
          <ul className="flex flex-wrap gap-2">
            {area.places.map(({ placeId, label: name }) => (
              <li key={placeId} className="flex items-center gap-1 rounded-md bg-trovela-creme py-1 ps-3 pe-1">
                {name}
                <button
                  type="button"
                  disabled={disabled}
                  aria-label={`${t("remove")}: ${name}`}
                  onClick={() => {
                    // Comes before the change, because removing the last place leaves an area
                    // whose list no longer tells that the places card was chosen. Without it the
                    // cards could jump away while somebody is swapping one place for another.
                    keepPlacesSelected();
                    onChange(removeOperatingPlace(area, placeId));
                  }}
                  className="flex size-6 items-center justify-center rounded-sm outline-none hover:bg-white focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
                >
                  <X aria-hidden="true" className="size-3.5" />
                </button>
              </li>
            ))}
          </ul>
        </>
      )}
    </section>
  );
}

/**
 * Works as a picker and not as a field with a value: the value stays null, so the same box serves
 * for one place after another. Only typed text starts a search. The combobox also reports text
 * that it sets itself, for example after a selection, and searching for that would be pointless.
 */
function PlaceField({ onPick }: { onPick: (place: OperatingPlaceOption) => void }) {
  const t = useTranslations("operatingAreas");
  const search = usePlaceSearch(requestPlaceAutocomplete, useLocale());
  return (
    <Combobox
      items={search.results}
      isSearching={search.searching}
      value={null}
      inputValue={search.query}
      onInputValueChange={(text, { reason }) => reason === "input-change" && search.setQuery(text)}
      onValueChange={(place: OperatingPlaceOption | null) => {
        // The combobox can also report null, when its selection is cleared, and then there is
        // nothing to add.
        if (!place) return;
        onPick(place);
        // Empties the search after the pick, so that the next place can be typed at once.
        search.reset();
      }}
      itemToStringLabel={(place: OperatingPlaceOption) => place.label}
      autoHighlight
    >
      <ComboboxInput aria-label={t("search")} placeholder={t("places")} size="sm" />
      {search.active && (
        <ComboboxContent>
          <ComboboxEmpty>{t(search.searching ? "loading" : "empty")}</ComboboxEmpty>
          <ComboboxList>
            {(place: OperatingPlaceOption) => (
              <ComboboxItem key={place.placeId} value={place} className="text-sm">
                <span className="font-medium">{place.title}</span>
                {place.subtitle}
              </ComboboxItem>
            )}
          </ComboboxList>
        </ComboboxContent>
      )}
    </Combobox>
  );
}
