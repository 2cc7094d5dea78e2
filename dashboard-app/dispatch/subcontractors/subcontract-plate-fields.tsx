/*
 * Shows two plate inputs, one for the vehicle and one for the trailer, each with its country and
 * its own error text. The component keeps no plates of its own: each edit builds a complete new
 * SubcontractPlates from value and passes it to onChange, and the parent has to hand it back.
 */
import { useId } from "react";
import { LicensePlateInput } from "#app/fleet/vehicle-form";
import { useTranslations } from "#ui/environment";
import { Label } from "#ui/foundation";
import { isPlateInvalid, type SubcontractPlates, withVehicleCountry } from "./subcontract-form";

type SubcontractPlateFieldsProps = { value: SubcontractPlates; onChange: (plates: SubcontractPlates) => void };

/** The vehicle and the trailer with which a subcontractor comes. */
export function SubcontractPlateFields({ value, onChange }: SubcontractPlateFieldsProps) {
  const t = useTranslations("subcontract");
  // The two handlers differ on purpose. A new vehicle country goes through withVehicleCountry,
  // which must see the old value to tell whether the trailer's country was the same: with both
  // empty, choosing "AT" sets both, while a trailer on "PL" stays there. The trailer's handler
  // leaves the vehicle untouched.
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <PlateField
        label={t("vehiclePlate")}
        countryLabel={t("vehiclePlateCountry")}
        placeholder="K-AB 1234"
        plate={value.vehiclePlate}
        country={value.vehiclePlateCountry}
        onChange={(vehiclePlate, country) => onChange({ ...withVehicleCountry(value, country), vehiclePlate })}
      />
      <PlateField
        label={t("trailerPlate")}
        countryLabel={t("trailerPlateCountry")}
        placeholder="K-XY 567"
        plate={value.trailerPlate}
        country={value.trailerPlateCountry}
        onChange={(trailerPlate, trailerPlateCountry) => onChange({ ...value, trailerPlate, trailerPlateCountry })}
      />
    </div>
  );
}

type PlateFieldProps = {
  label: string;
  countryLabel: string;
  placeholder: string;
  plate: string;
  country: string;
  /**
   * Plate and country travel together, because a plate is valid or not only with regard to its
   * country.
   */
  onChange: (plate: string, country: string) => void;
};

function PlateField({ label, countryLabel, placeholder, plate, country, onChange }: PlateFieldProps) {
  const t = useTranslations("subcontract");
  // Both fields are on the page at once, so each needs its own id to tie label, input and error
  // text together.
  const id = useId();
  const isInvalid = isPlateInvalid(plate, country);
  return (
    <div className="flex flex-col gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      <LicensePlateInput
        id={id}
        value={{ text: plate, country }}
        placeholder={placeholder}
        countryLabel={() => countryLabel}
        invalid={isInvalid}
        describedBy={isInvalid ? `${id}-error` : undefined}
        onChange={(next) => onChange(next.text, next.country)}
      />
      {isInvalid && (
        <p id={`${id}-error`} className="text-destructive text-sm">
          {t("plateInvalid")}
        </p>
      )}
    </div>
  );
}
