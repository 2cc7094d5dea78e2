/*
 * Lays out the tax form: a tick card each for the tax number and the VAT ID, then a radio group
 * for the VAT treatment with a reason field that appears only for `exempt`. The values, issues and
 * proof elements come in as props, and edits go out through `onChange`, so the component stores
 * nothing itself. Each issue code is turned into a message beside the field it belongs to. The
 * `data-field` attributes mark the places that the drawer model moves focus to after a failed
 * check.
 */
import type { ReactNode } from "react";
import { ReadinessFieldError } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard, StandardInput } from "#ui/fields";
import type { TaxTreatment } from "../rules/tax-profile";
import type { TaxProfileForm, TaxProfileIssue } from "../rules/tax-profile-form";
import { TaxIdentifierOption, TaxIdentifierSourcesPopover } from "./tax-identifier-option";

/** What a company may choose in place of ordinary value added tax. */
export const TAX_TREATMENT_OPTIONS = [
  { value: "small_business", labelKey: "smallBusiness" },
  { value: "exempt", labelKey: "exempt" },
] as const satisfies { value: TaxTreatment; labelKey: string }[];

/**
 * The ordinary case comes first, so it is the top radio card. `labelKey` is put into the
 * translation key: `small_business` has `smallBusiness`, which reads
 * `treatment.smallBusiness.label` and `treatment.smallBusiness.hint`. A new treatment therefore
 * needs both texts.
 */
const TREATMENTS = [{ value: "standard", labelKey: "standard" }, ...TAX_TREATMENT_OPTIONS] as const;

type TaxProfileFieldsProps = {
  form: TaxProfileForm;
  /**
   * Gets only the fields that changed, such as `{ vatId: "..." }`, so the receiver has to merge
   * them into the form and not replace it. Unticking a card sends just its flag; the number typed
   * there is not cleared from here.
   */
  onChange: (changes: Partial<TaxProfileForm>) => void;
  disabled: boolean;
  /**
   * Codes found by the form check; an empty list shows no messages.
   */
  issues: readonly TaxProfileIssue[];
  issueMessage: (issue: TaxProfileIssue) => string;
  /** What proves each number, shown below it. */
  taxNumberProof: ReactNode;
  vatIdProof: ReactNode;
};

/** Tax number, VAT ID and the way a company charges VAT. */
export function TaxProfileFields({
  form,
  onChange,
  disabled,
  issues,
  issueMessage,
  taxNumberProof,
  vatIdProof,
}: TaxProfileFieldsProps) {
  const t = useTranslations("taxEvidence.identifiers");
  const tForm = useTranslations("taxProfileForm");
  // Gives the message for the first entry of `issues` that is among `codes`, or undefined when
  // there is none, which leaves the field without an error. The order of `issues` decides, not
  // that of the arguments: if both VAT ID codes were present, the one listed earlier would be
  // shown.
  const errorOf = (...codes: TaxProfileIssue[]) => {
    const issue = issues.find((code) => codes.includes(code));
    return issue && issueMessage(issue);
  };
  // Belongs to neither card but to the choice between them, so it stands below both.
  const choiceError = errorOf("identifier_choice_required");

  // The `data-field` names must stay equal to the values of `FIELDS` in the drawer model. If one
  // is renamed on one side only, the message still appears but focus no longer finds its field.
  return (
    <>
      <fieldset className="flex flex-col gap-3" data-field="identifier_choice">
        <legend className="font-semibold text-base">{t("question")}</legend>
        <p className="text-sm text-trovela-grey">{t("questionHint")}</p>
        <TaxIdentifierOption
          checked={form.hasTaxNumber}
          onCheckedChange={(hasTaxNumber) => onChange({ hasTaxNumber })}
          disabled={disabled}
          label={t("taxNumberLabel")}
          hint={t("taxNumberHint")}
        >
          <div data-field="tax_number">
            <StandardInput
              size="sm"
              label={t("taxNumberLabel")}
              value={form.taxNumber}
              disabled={disabled}
              placeholder={t("taxNumberPlaceholder")}
              autoComplete="off"
              errorText={errorOf("tax_number_required")}
              onChange={({ currentTarget }) => onChange({ taxNumber: currentTarget.value })}
            />
          </div>
          {taxNumberProof}
        </TaxIdentifierOption>
        <TaxIdentifierOption
          checked={form.hasVatId}
          onCheckedChange={(hasVatId) => onChange({ hasVatId })}
          disabled={disabled}
          label={t("vatIdLabel")}
          hint={t("vatIdHint")}
        >
          <div data-field="vat_id">
            <StandardInput
              size="sm"
              label={t("vatIdLabel")}
              value={form.vatId}
              disabled={disabled}
              placeholder={t("vatIdPlaceholder")}
              autoComplete="off"
              errorText={errorOf("vat_id_required", "vat_id_format")}
              onChange={({ currentTarget }) => onChange({ vatId: currentTarget.value })}
            />
          </div>
          {vatIdProof}
        </TaxIdentifierOption>
        {choiceError && <ReadinessFieldError>{choiceError}</ReadinessFieldError>}
        <TaxIdentifierSourcesPopover />
      </fieldset>

      <fieldset className="flex flex-col gap-3" disabled={disabled}>
        <legend className="mb-3 font-semibold text-base">{tForm("treatment.title")}</legend>
        <RadioGroup
          aria-label={tForm("treatment.title")}
          value={form.taxTreatment}
          disabled={disabled}
          onValueChange={(taxTreatment) => onChange({ taxTreatment: taxTreatment as TaxTreatment })}
        >
          {TREATMENTS.map(({ value, labelKey }) => (
            <RadioOptionCard
              key={value}
              value={value}
              selected={form.taxTreatment === value}
              disabled={disabled}
              label={tForm(`treatment.${labelKey}.label`)}
              description={tForm(`treatment.${labelKey}.hint`)}
            />
          ))}
        </RadioGroup>
        {form.taxTreatment === "exempt" && (
          <div data-field="exemption_reason">
            <StandardInput
              size="sm"
              label={tForm("exemptionReason")}
              value={form.taxExemptionReason}
              disabled={disabled}
              placeholder={tForm("exemptionExample")}
              errorText={errorOf("exemption_reason_required")}
              onChange={({ currentTarget }) => onChange({ taxExemptionReason: currentTarget.value })}
            />
          </div>
        )}
      </fieldset>
    </>
  );
}
