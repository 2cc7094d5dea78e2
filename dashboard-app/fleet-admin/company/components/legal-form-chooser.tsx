/*
 * Lets a person narrow down a legal form in two steps: a kind of business first, then the forms
 * listed for it in BUSINESS_TYPES. The legal form belongs to the caller; the only state held here
 * is the kind that was clicked, which bridges the time until a form is picked. Both radio groups
 * look the clicked text up in the known lists, so onChange passes on a listed form or an empty
 * string.
 */
import { useId, useState } from "react";
import type { LegalFormSelection } from "#app/verification/legal-forms";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import { BUSINESS_TYPES, type BusinessType, businessTypeOf, legalFormLabelKey } from "../rules/legal-forms";

type LegalFormChooserProps = {
  value: LegalFormSelection | "";
  disabled: boolean;
  errorText?: string | undefined;
  onChange: (legalForm: LegalFormSelection | "") => void;
};

const TYPES = Object.keys(BUSINESS_TYPES) as BusinessType[];
/**
 * These forms get a hint under their label; hintOf gives undefined for the others.
 */
const HINTED = ["einzelunternehmen", "ek", "foreign"] as const;

/** Asks first what kind of business it is, and then for its legal form. */
export function LegalFormChooser({ value, disabled, errorText, onChange }: LegalFormChooserProps) {
  const t = useTranslations("documentIssuer");
  const questionId = useId();
  const [chosenType, setChosenType] = useState<BusinessType>();
  // The kind that the current legal form belongs to wins over the clicked one, so a value set from
  // outside, say by a register entry, moves the first group along with it.
  const type = businessTypeOf(value) ?? chosenType;
  const hintOf = (form: LegalFormSelection) => {
    const hinted = HINTED.find((known) => known === form);
    return hinted && t(`legalFormHints.${hinted}`);
  };

  return (
    <div data-field="legalForm" className="flex flex-col gap-4">
      <div className="flex flex-col gap-2">
        <h3 id={questionId} className="font-semibold text-base">
          {t("businessType.question")}
        </h3>
        <RadioGroup
          aria-labelledby={questionId}
          value={type ?? null}
          disabled={disabled}
          className="grid gap-2 sm:grid-cols-2"
          onValueChange={(next) => {
            setChosenType(TYPES.find((known) => known === next));
            // A different kind clears the legal form. If the old form stayed, businessTypeOf would
            // keep deriving the old kind from it and the click would have no effect. Clicking the
            // same kind again leaves the form alone.
            if (next !== type) onChange("");
          }}
        >
          {TYPES.map((option) => (
            <RadioOptionCard
              key={option}
              value={option}
              label={t(`businessType.${option}.label`)}
              description={t(`businessType.${option}.hint`)}
              selected={option === type}
              disabled={disabled}
            />
          ))}
        </RadioGroup>
      </div>
      {type && (
        <RadioGroup
          aria-label={t("legalForm")}
          value={value || null}
          disabled={disabled}
          className="grid gap-2 sm:grid-cols-2"
          onValueChange={(next) => onChange(BUSINESS_TYPES[type].find((form) => form === next) ?? "")}
        >
          {BUSINESS_TYPES[type].map((form) => (
            <RadioOptionCard
              key={form}
              value={form}
              label={t(`legalFormOptions.${legalFormLabelKey(form)}`)}
              description={hintOf(form)}
              selected={form === value}
              disabled={disabled}
            />
          ))}
        </RadioGroup>
      )}
      {errorText && (
        <p role="alert" className="text-destructive text-sm">
          {errorText}
        </p>
      )}
    </div>
  );
}
