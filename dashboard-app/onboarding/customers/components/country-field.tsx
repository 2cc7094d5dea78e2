/*
 * Joins the country select to a shell with its label and error text, and leaves the chosen code to
 * the caller, who holds the value.
 */
import { useTranslations } from "#ui/environment";
import { CountrySelect, SelectFieldShell } from "#ui/fields";

type CountryFieldProps = {
  id: string;
  value: string;
  errorText?: string | undefined;
  disabled?: boolean;
  onChange: (countryCode: string) => void;
};

/**
 * The shell's control props are spread first, so the ones written after them win.
 */
export function CountryField({ id, value, errorText, disabled, onChange }: CountryFieldProps) {
  const t = useTranslations("onboarding.dashboard.organization");
  return (
    <SelectFieldShell id={id} label={t("countryLabel")} errorText={errorText}>
      {(control) => (
        <CountrySelect
          {...control}
          size="sm"
          value={value}
          disabled={disabled}
          placeholder={t("errors.countryRequired")}
          onChange={onChange}
        />
      )}
    </SelectFieldShell>
  );
}
