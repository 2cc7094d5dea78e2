/*
 * Collects where a new site will be, either as a name with an address or as a place from the
 * organization's saved ones. The entry belongs to the parent, and savedPlaceId decides which of
 * the two modes is shown. Edits go out as a whole new entry. The check for completeness is
 * exported beside the component, so the dialog can decide when to move on while the fields here
 * show what is still lacking.
 */
import { useId } from "react";
import { useOwnCrmPlaces } from "#app/fleet/partners";
import { AddressAutocomplete, type PickedAddress } from "#app/runtime";
import { NotRead, useOrNone } from "#app/runtime/reading";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button, Input } from "#ui/foundation";
import type { SiteAddress, SiteEntry } from "../data/use-create-facility-site";

/**
 * Has no latitude or longitude, so it does not count as complete. Its address also serves as the
 * blank to which typing resets a picked one.
 */
export const emptySiteEntry: SiteEntry = {
  label: "",
  address: { formattedAddress: "", streetLine1: "", postalCode: "", city: "", country: "", googlePlaceId: "" },
  savedPlaceId: undefined,
};

/**
 * An undefined savedPlaceId means a new place, which needs a name that is not just spaces and an
 * address with a position. Otherwise a saved place is wanted, and the name and address are not
 * looked at.
 */
export const isSiteEntryComplete = ({ label, address, savedPlaceId }: SiteEntry): boolean =>
  savedPlaceId === undefined ? label.trim() !== "" && hasPosition(address) : savedPlaceId !== "";

/**
 * Compares with undefined instead of testing for truth, because 0 is a valid coordinate on the
 * equator or the prime meridian.
 */
const hasPosition = ({ latitude, longitude }: SiteAddress) => latitude !== undefined && longitude !== undefined;

type FacilitySiteEntryProps = {
  entry: SiteEntry;
  organizationId: string;
  showsProblems: boolean;
  onChange: (entry: SiteEntry) => void;
};

/** Where a new site is: somewhere new, or at a place that the organization has saved. */
export function FacilitySiteEntry({ entry, organizationId, showsProblems, onChange }: FacilitySiteEntryProps) {
  const t = useTranslations("facilityOperations");
  const locale = useLocale();
  const id = useId();
  const reading = useOrNone(useOwnCrmPlaces(organizationId), []);
  // Without saved places the list is empty and the choice between new and saved is not offered, so
  // a new address can still be entered.
  const places = reading.data ?? [];
  const isSaved = entry.savedPlaceId !== undefined;
  // Gives a message only once problems are to be shown and the text is missing or blank. A name of
  // two spaces is trimmed to nothing and counts as missing.
  const required = (text: string | undefined) => showsProblems && !text?.trim() && t("validation.required");

  // Switching modes changes savedPlaceId alone, so a name and address already entered are still
  // there on return. Typing in the address field drops the picked position, and a suggestion must
  // be picked again. An address that is blank is reported as required, while one with text but no
  // position asks for a choice from the list.
  return (
    <div className="flex flex-col gap-4">
      {!reading.data && <NotRead of={reading} inline failed={t("savedPlacesFailed")} waiting={null} />}
      {places.length > 0 && (
        <fieldset aria-label={t("site")} className="flex flex-wrap gap-2">
          <Button
            type="button"
            variant="outline"
            size="chat"
            aria-pressed={!isSaved}
            onClick={() => onChange({ ...entry, savedPlaceId: undefined })}
          >
            {t("newPlace")}
          </Button>
          <Button
            type="button"
            variant="outline"
            size="chat"
            aria-pressed={isSaved}
            onClick={() => onChange({ ...entry, savedPlaceId: entry.savedPlaceId ?? "" })}
          >
            {t("useSavedPlace")}
          </Button>
        </fieldset>
      )}
      {isSaved ? (
        <SelectField
          id={`${id}-place`}
          label={t("site")}
          size="sm"
          value={entry.savedPlaceId}
          placeholder={t("useSavedPlace")}
          options={places.map((place) => ({
            value: place.id,
            label: joinFacts([place.label, place.address?.formattedAddress]),
          }))}
          errorText={required(entry.savedPlaceId)}
          onValueChange={(savedPlaceId) => onChange({ ...entry, savedPlaceId })}
        />
      ) : (
        <>
          <Input
            size="sm"
            label={t("siteName")}
            value={entry.label}
            errorText={required(entry.label)}
            onChange={({ target }) => onChange({ ...entry, label: target.value })}
          />
          <AddressAutocomplete
            size="sm"
            label={t("address")}
            language={locale}
            country="de"
            searchScope="worldwide"
            value={entry.address.formattedAddress}
            errorText={
              required(entry.address.formattedAddress) ||
              (showsProblems && !hasPosition(entry.address) && t("validation.addressFromList"))
            }
            // What is typed is no longer the place that was picked.
            onChange={(formattedAddress) =>
              onChange({ ...entry, address: { ...emptySiteEntry.address, formattedAddress } })
            }
            onPick={(picked) => onChange({ ...entry, address: toSiteAddress(picked) })}
          />
        </>
      )}
    </div>
  );
}

/**
 * Builds the address line from its parts when the picked place brings none: street "Hafenstr. 5",
 * postal code "20457" and city "Hamburg" become "Hafenstr. 5, 20457 Hamburg". The position is
 * copied as it comes, and if it is missing the entry stays incomplete.
 */
const toSiteAddress = (picked: PickedAddress): SiteAddress => ({
  formattedAddress: picked.formattedAddress ?? [picked.street, `${picked.postalCode} ${picked.city}`].join(", "),
  streetLine1: picked.street,
  postalCode: picked.postalCode,
  city: picked.city,
  country: picked.country,
  latitude: picked.latitude,
  longitude: picked.longitude,
  googlePlaceId: picked.placeId,
});
