/*
 * Draws the fields for a bank account: holder, IBAN, a BIC where the IBAN calls for one, an
 * optional proof file and the confirmation of ownership. The values live with the parent, which
 * gets partial changes through onChange and sends the new draft back down. Errors come from two
 * sources: the gaps that the parent passes after an attempt to save, and a check of the IBAN once
 * its field is left.
 */
import { useId, useRef, useState } from "react";
import type { PayoutDestinationDraft } from "#app/billing/payout-destinations";
import { formatIban, isValidIban } from "#app/plans-payments/iban";
import { DocumentReadingNotice, type useDocumentReadingOnPick } from "#app/verification/identity";
import { ReadinessFieldError } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Checkbox, StandardInput } from "#ui/fields";
import { Button } from "#ui/foundation";
import { asksForBic, type BankFormField } from "../rules/bank-form";
import { HiddenFilePicker } from "./bank-proof-section";

type BankDetailFieldsProps = {
  draft: PayoutDestinationDraft;
  onChange: (changes: Partial<PayoutDestinationDraft>) => void;
  isOwnershipConfirmed: boolean;
  onOwnershipChange: (isConfirmed: boolean) => void;
  /**
   * Chooses between the wording for a company and the one for a person; it changes no check in
   * this component.
   */
  companyAccount: boolean;
  disabled: boolean;
  /** What was missing when somebody last tried to save. */
  gaps: readonly BankFormField[];
  /** Undefined where the proof comes later. */
  proof:
    | {
        /**
         * The last file that was accepted. A refused one doesn't replace it, so a file name and a
         * refusal can be shown together.
         */
        file: File | null;
        /** The last file chosen is too large or of a kind that the platform doesn't take. */
        isRefused: boolean;
        /**
         * Gets the file as it was picked; the parent decides whether it is taken.
         */
        onPick: (file: File) => void;
        reading: ReturnType<typeof useDocumentReadingOnPick>;
      }
    | undefined;
};

/** The bank account on which a company wants to be paid. */
export function BankDetailFields({
  draft,
  onChange,
  isOwnershipConfirmed,
  onOwnershipChange,
  companyAccount,
  disabled,
  gaps,
  proof,
}: BankDetailFieldsProps) {
  const t = useTranslations("payoutBankForm");
  const tBank = useTranslations("payoutBank");
  const ownershipId = useId();
  // The file input is hidden, so the visible button opens it through this ref.
  const picker = useRef<HTMLInputElement>(null);
  // True from leaving the IBAN field until the next change, so that nobody is told of a wrong IBAN
  // while still typing it.
  const [isIbanLeft, setIbanLeft] = useState(false);
  // An empty field that was merely left raises no error; only an attempt to save does that. The
  // field checks the IBAN once more before it shows the text, so the message goes as soon as the
  // IBAN is valid.
  const isIbanWrong = gaps.includes("iban") || (isIbanLeft && draft.iban !== "" && !isValidIban(draft.iban));
  // The data-field names are the same words as the entries in gaps, which the parent also uses to
  // move the focus, so keep the two in step. The BIC is optional and has no such name. A refused
  // file hides the message about a missing proof, so that only one of the two appears.
  return (
    <>
      <div data-field="holder">
        <StandardInput
          size="sm"
          label={t("holder")}
          helperText={companyAccount ? t("holderHintCompany") : t("holderHint")}
          errorText={gaps.includes("holder") && !draft.accountHolderName.trim() ? t("holderRequired") : undefined}
          value={draft.accountHolderName}
          disabled={disabled}
          autoComplete="off"
          onChange={({ currentTarget }) => onChange({ accountHolderName: currentTarget.value })}
        />
      </div>
      <div data-field="iban">
        <StandardInput
          size="sm"
          label="IBAN"
          dir="ltr"
          value={draft.iban}
          disabled={disabled}
          autoComplete="off"
          spellCheck={false}
          placeholder="DE00 0000 0000 0000 0000 00"
          errorText={isIbanWrong && !isValidIban(draft.iban) ? t("ibanInvalid") : undefined}
          onChange={({ currentTarget }) => {
            setIbanLeft(false);
            // Kept as typed for now. Formatting waits until the field is left, because rewriting
            // the text during typing could move the cursor.
            onChange({ iban: currentTarget.value });
          }}
          onBlur={() => {
            setIbanLeft(true);
            // Reports a change even if the text stays the same, so the parent must cope with a
            // change that alters nothing. It also runs for an empty field.
            onChange({ iban: formatIban(draft.iban) });
          }}
        />
      </div>
      {asksForBic(draft.iban) && (
        <StandardInput
          size="sm"
          label="BIC"
          labelHint={t("optional")}
          value={draft.bic}
          disabled={disabled}
          autoComplete="off"
          onChange={({ currentTarget }) => onChange({ bic: currentTarget.value.toUpperCase() })}
        />
      )}
      {proof && (
        <section
          aria-label={tBank("proof.title")}
          data-field="bank_proof"
          className="flex flex-col items-start gap-2 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm"
        >
          <h3 className="font-semibold text-base">{tBank("proof.title")}</h3>
          <p className="text-trovela-grey">{companyAccount ? tBank("proof.hintCompany") : tBank("proof.hint")}</p>
          {proof.file && <p className="font-medium">{proof.file.name}</p>}
          <Button variant="outline" size="chat" disabled={disabled} onClick={() => picker.current?.click()}>
            {proof.file ? t("replaceProof") : t("chooseProof")}
          </Button>
          <HiddenFilePicker input={picker} onPick={proof.onPick} />
          {proof.file && (
            <DocumentReadingNotice
              pending={proof.reading.pending}
              reading={proof.reading.reading}
              prefilled={proof.reading.prefilled}
            />
          )}
          {proof.isRefused && <ReadinessFieldError>{tBank("proof.errors.invalid")}</ReadinessFieldError>}
          {gaps.includes("bank_proof") && !proof.file && !proof.isRefused && (
            <ReadinessFieldError>{tBank("errors.proofRequired")}</ReadinessFieldError>
          )}
        </section>
      )}
      <div data-field="ownership" className="flex flex-col gap-1">
        <div className="flex items-start gap-3 text-sm">
          <Checkbox
            id={ownershipId}
            checked={isOwnershipConfirmed}
            disabled={disabled}
            onCheckedChange={onOwnershipChange}
          />
          <label htmlFor={ownershipId}>{companyAccount ? t("ownershipCompany") : t("ownership")}</label>
        </div>
        {gaps.includes("ownership") && !isOwnershipConfirmed && (
          <ReadinessFieldError>{t("ownershipRequired")}</ReadinessFieldError>
        )}
      </div>
    </>
  );
}
