/*
 * Edits the terms of an existing agreement in the shared rule dialog. termsForm turns the
 * agreement into one form object, the fields replace parts of it through change, and termsProblem
 * checks it on each render. On submit toAgreementTerms turns the form back into terms for onSave,
 * but only when no problem is left. Saving and closing are up to the parent, by way of the frame
 * props.
 */
import { useState } from "react";
import {
  type AgreementTerms,
  type TermsForm,
  termsForm,
  termsProblem,
  toAgreementTerms,
} from "#app/fleet/company-rules";
import { type CustomerAgreement, DELIVERY_PAPERS, PALLET_EXCHANGES } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Checkbox, DateField, SelectField } from "#ui/fields";
import { Input, Label, Textarea } from "#ui/foundation";
import { CompanyRuleDialog, type RuleDialogFrame, RuleField } from "./company-rule-dialog";

type AgreementTermsDialogProps = RuleDialogFrame & {
  /**
   * Needed from the start, unlike a price: this dialog has no mode for adding. It fills the form
   * on mount only.
   */
  initial: CustomerAgreement;
  onSave: (terms: AgreementTerms) => void;
};

/** Everything in an agreement that is no price: pallets, papers, payment, how long it holds. */
export function AgreementTermsDialog({ initial, onSave, ...frame }: AgreementTermsDialogProps) {
  const t = useTranslations("fleetManagement.companyRules.agreement");
  const [form, setForm] = useState(() => termsForm(initial));
  const [isAttempted, setAttempted] = useState(false);
  // Names one problem or is empty. The name is also the end of a translation key, so a new kind of
  // problem needs a text under terms.
  const problem = termsProblem(form);
  // Merges into the form of the current render. An event must put all its changes into one call,
  // since a second call would start from the same old form and undo the first.
  const change = (changes: Partial<TermsForm>) => setForm({ ...form, ...changes });

  // Ticking a paper adds it at the end of requiredDocuments, so the list follows the order of
  // ticking and not that of DELIVERY_PAPERS; unticking filters it out. The two dates bound each
  // other: the start may not be picked after the end, nor the end before the start. A date not yet
  // set becomes undefined and sets no bound.
  return (
    <CompanyRuleDialog
      {...frame}
      title={t("terms.editTitle")}
      invalid={isAttempted && problem ? t(`terms.${problem}`) : null}
      values={form}
      onSubmit={() => {
        // From the first attempt on, the message follows the form: it changes or goes away as the
        // user corrects the fields. The payment field is marked only when its own problem is the
        // one reported.
        setAttempted(true);
        // The conversion runs only on a form that termsProblem has passed.
        if (!problem) onSave(toAgreementTerms(form));
      }}
    >
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <SelectField
          id="agreement-pallets"
          size="sm"
          label={t("terms.pallets")}
          value={form.palletExchange}
          disabled={frame.isSaving}
          options={PALLET_EXCHANGES.map((value) => ({ value, label: t(`pallets.${value}`) }))}
          onValueChange={(palletExchange) => change({ palletExchange })}
        />
        <Input
          size="sm"
          label={t("terms.palletNote")}
          value={form.palletNote}
          maxLength={200}
          onChange={({ target }) => change({ palletNote: target.value })}
        />
      </div>
      <fieldset className="min-w-0">
        <legend className="mb-2 font-medium text-label">{t("terms.documents")}</legend>
        <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
          {DELIVERY_PAPERS.map((paper) => (
            <Label key={paper} className="flex items-center gap-2 font-normal text-sm leading-5">
              <Checkbox
                checked={form.requiredDocuments.includes(paper)}
                disabled={frame.isSaving}
                onCheckedChange={(isOn) =>
                  change({
                    requiredDocuments: isOn
                      ? [...form.requiredDocuments, paper]
                      : form.requiredDocuments.filter((known) => known !== paper),
                  })
                }
              />
              {t(`documents.${paper}`)}
            </Label>
          ))}
        </div>
      </fieldset>
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <Input
          size="sm"
          inputMode="numeric"
          autoComplete="off"
          label={t("terms.paymentTerm")}
          value={form.paymentTerm}
          aria-invalid={isAttempted && problem === "invalidPayment"}
          onChange={({ target }) => change({ paymentTerm: target.value })}
          className="tabular-nums"
          containerClassName="sm:col-span-2 sm:max-w-44"
        />
        <DateField
          size="sm"
          label={t("terms.validFrom")}
          value={form.validFrom}
          max={form.validUntil || undefined}
          disabled={frame.isSaving}
          onChange={(validFrom) => change({ validFrom })}
        />
        <DateField
          size="sm"
          label={t("terms.validUntil")}
          value={form.validUntil}
          min={form.validFrom || undefined}
          disabled={frame.isSaving}
          onChange={(validUntil) => change({ validUntil })}
        />
      </div>
      <RuleField label={t("terms.note")} htmlFor="agreement-note">
        <Textarea
          id="agreement-note"
          rows={4}
          value={form.note}
          maxLength={500}
          onChange={({ target }) => change({ note: target.value })}
          className="text-sm"
        />
      </RuleField>
    </CompanyRuleDialog>
  );
}
