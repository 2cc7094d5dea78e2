/*
 * Renders the text field for subcontract terms with its label, hint, template button and character
 * count. The value belongs to the caller, and typing and the template both go through onChange.
 */
import { useId } from "react";
import { SUBCONTRACT_TERMS_MAX_LENGTH } from "#app/orders/carriers";
import { useTranslations } from "#ui/environment";
import { Button, Textarea } from "#ui/foundation";

/**
 * The count appears for the last 400 characters. If the limit were 1000, it would show from 600
 * on.
 */
const COUNTED_FROM = SUBCONTRACT_TERMS_MAX_LENGTH - 400;
/** A value that a template leaves open, such as "[30]". */
const OPEN_VALUE = /\[[^\]\r\n]+\]/;

type SubcontractTermsFieldProps = {
  value: string;
  onChange: (value: string) => void;
  readOnly: boolean;
  disabled: boolean;
};

/** What a fleet's subcontractors agree to with every transport order. */
export function SubcontractTermsField({ value, onChange, readOnly, disabled }: SubcontractTermsFieldProps) {
  const t = useTranslations("subcontract.terms");
  // Links the label and the hint to the text area, and stays distinct if the field is rendered
  // more than once.
  const id = useId();
  // The template is offered while the value is blank, so inserting it replaces no more than white
  // space. The hint changes while a value such as "[30]" is left in the text; "[]" or brackets
  // that span two lines do not count.
  return (
    <div className="flex flex-col gap-2 text-sm">
      <div className="flex min-h-9 items-center justify-between gap-4">
        <label htmlFor={id} className="font-semibold text-base">
          {t("label")}
        </label>
        {!readOnly && value.trim() === "" && (
          <Button variant="link" size="auto" disabled={disabled} onClick={() => onChange(t("template"))}>
            {t("insertTemplate")}
          </Button>
        )}
      </div>
      <Textarea
        id={id}
        rows={6}
        value={value}
        readOnly={readOnly}
        disabled={disabled}
        maxLength={SUBCONTRACT_TERMS_MAX_LENGTH}
        placeholder={readOnly ? undefined : t("placeholder")}
        aria-describedby={`${id}-hint`}
        onChange={({ target }) => onChange(target.value)}
        className="text-sm"
      />
      <div className="flex justify-between gap-4 text-trovela-grey">
        <p id={`${id}-hint`}>{OPEN_VALUE.test(value) ? t("templateHint") : t("hint")}</p>
        {value.length >= COUNTED_FROM && (
          <p className="shrink-0 tabular-nums">
            {t("count", { count: value.length, max: SUBCONTRACT_TERMS_MAX_LENGTH })}
          </p>
        )}
      </div>
    </div>
  );
}
