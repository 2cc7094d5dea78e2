/*
 * Holds the inputs that the sections of the note editor share: a text input that hands over plain
 * text, and a pair of address and country. They keep no state of their own; values come from the
 * parent and each change goes back to it.
 */
import { type ComponentProps, useId } from "react";
import { useTranslations } from "#ui/environment";
import { CountrySelect, SelectFieldShell, StandardTextarea } from "#ui/fields";
import { Input } from "#ui/foundation";

/**
 * Takes a dotted path, such as "goods.0.unit"; undefined means that the field has no error.
 */
export type FieldErrors = (path: string) => string | undefined;

type NoteInputProps = Omit<ComponentProps<typeof Input>, "onChange"> & { onText: (text: string) => void };

/**
 * Size, autocomplete and length come before the props, so a caller can override them; onChange
 * comes after, so it can't be replaced.
 */
export const NoteInput = ({ onText, ...props }: NoteInputProps) => (
  <Input size="sm" autoComplete="off" maxLength={500} {...props} onChange={({ target }) => onText(target.value)} />
);

const MAX_ADDRESS_LENGTH = 1500;

type AddressFieldsProps = {
  /** Where the fields stand in the note, such as "sender". */
  path: string;
  value: { address: string; countryCode: string } | undefined;
  /**
   * Carries just the field that changed, so the caller has to merge it with the other one.
   */
  onChange: (changes: { address?: string; countryCode?: string }) => void;
  errorOf: FieldErrors;
};

export function AddressFields({ path, value, onChange, errorOf }: AddressFieldsProps) {
  const t = useTranslations("consignments");
  // Several of these stand in one form, so the country field needs an id of its own in each.
  const id = useId();
  return (
    <>
      <StandardTextarea
        label={t("address")}
        minRows={3}
        containerClassName="sm:col-span-2"
        maxLength={MAX_ADDRESS_LENGTH}
        errorText={errorOf(`${path}.address`)}
        value={value?.address ?? ""}
        onChange={({ target }) => onChange({ address: target.value })}
      />
      <SelectFieldShell id={`${id}-country`} label={t("country")} errorText={errorOf(`${path}.countryCode`)}>
        {(control) => (
          <CountrySelect
            {...control}
            size="sm"
            placeholder={t("chooseCountry")}
            value={value?.countryCode ?? ""}
            onChange={(countryCode) => onChange({ countryCode })}
          />
        )}
      </SelectFieldShell>
    </>
  );
}
