/*
 * Edits an address in two ways that must not contradict each other. Picking a search result fills
 * in the text, the single parts, the place ID and the coordinates together. Typing, in the search
 * field or in the single fields, changes the text and clears the place ID and the coordinates,
 * which belonged to the earlier address. A folded part shows these technical values for direct
 * editing and can renew the place ID.
 */
import { ChevronDown, RotateCw } from "lucide-react";
import { useId, useState } from "react";
import { AddressAutocomplete, refreshPlaceId } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useLocale, useTranslations } from "#ui/environment";
import { CountrySelect, SelectFieldShell, StandardInput } from "#ui/fields";
import { Button, Collapsible, CollapsibleContent, CollapsibleTrigger, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { type CrmFormValues, isCrmCoordinate } from "../rules/crm-form-utils";
import { writtenAddress } from "../rules/crm-record-values";
import type { CrmFormProps } from "./crm-form-props";

/** For an address that was changed by hand: the position of the one before would lead drivers astray. */
const NO_POSITION = { googlePlaceId: "", latitude: "", longitude: "" };

/** An address that is searched, or typed by hand. */
export function CrmAddressFields({ values, onChange, systemData = true }: CrmFormProps & { systemData?: boolean }) {
  const t = useTranslations("fleetCrmManager.addressFields");
  const locale = useLocale();
  const id = useId();
  // Goes to true and is not set back, so the single fields stay in place even when the user
  // empties them while typing.
  const [isManual, setManual] = useState(false);
  const { googlePlaceId, streetLine1, formattedAddress, postalCode, city } = values;
  // A postal code or a city alone does not open the fields: "10115" without a city leaves them
  // closed, while "10115" with "Berlin" shows them. A place ID, a street or an address text is
  // enough by itself.
  const showsFields =
    isManual || Boolean(googlePlaceId || streetLine1 || formattedAddress) || Boolean(postalCode && city);

  // Used by each of the single fields. The changed part is laid over the old values before the
  // address text is written, because the values still hold the state before this keystroke: with
  // "Bonn" stored and "Köln" typed, the text is composed with "Köln". The cleared position is
  // spread after the part and so wins over it.
  const write = (part: Partial<CrmFormValues>) => {
    setManual(true);
    onChange({ ...part, ...NO_POSITION, formattedAddress: writtenAddress({ ...values, ...part }) });
  };

  // Typing in the search field changes only the text and the position; street, postal code and
  // city keep their values until a result is picked. Coordinates of a picked result are compared
  // with undefined and not tested for truth, so a latitude of 0 is kept as "0" and only a missing
  // one becomes empty. The country falls back from the result to the current value and then to
  // "DE".
  return (
    <>
      <AddressAutocomplete
        label={t("address")}
        size="sm"
        language={locale}
        value={formattedAddress}
        country={values.country || "DE"}
        onChange={(text) => onChange({ ...NO_POSITION, formattedAddress: text })}
        onPick={(picked) =>
          onChange({
            formattedAddress: picked.formattedAddress || picked.street,
            streetLine1: picked.street,
            postalCode: picked.postalCode,
            city: picked.city,
            country: picked.country || values.country || "DE",
            googlePlaceId: picked.placeId,
            latitude: picked.latitude === undefined ? "" : String(picked.latitude),
            longitude: picked.longitude === undefined ? "" : String(picked.longitude),
          })
        }
      />
      {showsFields ? (
        <div className="grid gap-4 sm:grid-cols-2">
          <StandardInput
            label={t("street")}
            size="sm"
            containerClassName="sm:col-span-2"
            value={streetLine1}
            onChange={({ target }) => write({ streetLine1: target.value })}
          />
          <StandardInput
            label={t("postalCode")}
            size="sm"
            value={postalCode}
            onChange={({ target }) => write({ postalCode: target.value })}
          />
          <StandardInput
            label={t("city")}
            size="sm"
            value={city}
            onChange={({ target }) => write({ city: target.value })}
          />
          <SelectFieldShell id={`${id}-country`} label={t("country")} className="sm:col-span-2">
            {(control) => (
              <CountrySelect {...control} size="sm" value={values.country} onChange={(country) => write({ country })} />
            )}
          </SelectFieldShell>
        </div>
      ) : (
        <Button variant="link" size="sm" className="self-start px-0" onClick={() => setManual(true)}>
          {t("enterManually")}
        </Button>
      )}
      {systemData && <SystemData values={values} onChange={onChange} />}
    </>
  );
}

/**
 * Edits here go straight to the parent and not through the function that clears the position.
 * Correcting a latitude by hand therefore leaves the longitude, the place ID and the address text
 * as they are.
 */
function SystemData({ values, onChange }: CrmFormProps) {
  const t = useTranslations("fleetCrmManager.addressFields");
  const tManager = useTranslations("fleetCrmManager");
  // Trimmed once for both uses: a field with nothing but spaces disables the refresh button, and
  // the request goes out without surrounding spaces.
  const placeId = values.googlePlaceId.trim();
  // The ID is handed over as the argument of the change, so it comes back with the answer as the
  // one that was asked about. If "p1" was sent and "p2" is in the field by then, the two differ
  // and the answer is dropped.
  const refresh = useChange({
    send: (id: string) => refreshPlaceId({ placeId: id }),
    ifUnanswered: "again",
    // By now, another address may have been chosen.
    onSuccess: (googlePlaceId, asked) => asked === placeId && onChange({ googlePlaceId }),
    // A failed lookup leaves the stored place ID untouched and only tells the user.
    onError: () => toast.error(tManager("lookupFailed")),
  });
  // Only marks the field. Text that is no coordinate still reaches the form values, so a
  // half-typed number is not lost, and whoever saves the form has to check it again.
  const errorOf = (text: string) => (isCrmCoordinate(text) ? undefined : tManager("coordinateInvalid"));
  return (
    <Collapsible>
      <CollapsibleTrigger className="group flex items-center gap-2 rounded-sm font-medium text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
        {t("systemData")}
        <ChevronDown aria-hidden="true" className="size-4 group-data-panel-open:rotate-180" />
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="grid gap-4 pt-4 sm:grid-cols-2">
          <StandardInput
            label={t("latitude")}
            size="sm"
            inputMode="decimal"
            value={values.latitude}
            errorText={errorOf(values.latitude)}
            onChange={({ target }) => onChange({ latitude: target.value })}
          />
          <StandardInput
            label={t("longitude")}
            size="sm"
            inputMode="decimal"
            value={values.longitude}
            errorText={errorOf(values.longitude)}
            onChange={({ target }) => onChange({ longitude: target.value })}
          />
          <StandardInput
            label={t("googlePlaceId")}
            size="sm"
            containerClassName="sm:col-span-2"
            value={values.googlePlaceId}
            onChange={({ target }) => onChange({ googlePlaceId: target.value })}
          />
          <Button
            variant="outline"
            size="sm"
            className="justify-self-start"
            disabled={!placeId || refresh.isPending}
            onClick={() => refresh.mutate(placeId)}
          >
            {refresh.isPending ? <Spinner className="size-4" /> : <RotateCw aria-hidden="true" className="size-4" />}
            {t("refresh")}
          </Button>
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
}
