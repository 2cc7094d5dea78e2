/*
 * Collects an account holder and an IBAN, shows the mandate text and submits all of it as a direct
 * debit setup. prepare() does the checking and sending and answers whether it succeeded. It runs
 * from the form's own button, or through the handle when a larger form embeds this one and
 * supplies the button itself. The business profile prefills the holder, and the mandate text must
 * be loaded before anything can be sent.
 */
import { useId, useImperativeHandle, useState } from "react";
import { useSetTmsDirectDebit, useTmsMandateText } from "#app/plans-payments/contract";
import { isValidIban, normalizeIban } from "#app/plans-payments/iban";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { byReason } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { useUnsavedChanges } from "#app/runtime/records";
import type { RefusalReason } from "#sdk/errors";
import { TmsCheckoutStatus, type TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { Button, cn, Skeleton, Spinner, StandardInput } from "#ui/foundation";
import type { TmsPaymentHandleRef } from "./payment-choice";
import { useFleetBusinessProfile } from "./use-fleet-business-profile";

type TmsSepaMandateFormProps = { contract: TmsContract; handle?: TmsPaymentHandleRef; onSubmitted: () => void };

/**
 * Maps refusal reasons to translation keys; satisfies makes the compiler reject a key that is not
 * a RefusalReason.
 */
const FAILURES = {
  BANK_DETAILS_INVALID: "ibanInvalid",
  DIRECT_DEBIT_UNAVAILABLE: "directDebitUnavailable",
} as const satisfies Partial<Record<RefusalReason, string>>;

/** Lets the platform collect invoices from the fleet's bank account. */
export function TmsSepaMandateForm({ contract, handle, onSubmitted }: TmsSepaMandateFormProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const { organizationId, directDebitSetup } = contract;
  const { sessionEmail, canManageBilling } = useResolvedFleetBillingOrganization();
  const profile = useFleetBusinessProfile({ organizationId, enabled: canManageBilling });
  const mandate = useTmsMandateText();
  const submit = useSetTmsDirectDebit(organizationId);
  const textId = useId();
  // Stays undefined until the field is edited, which leaves room for the profile's legal name to
  // arrive later.
  const [typedHolder, setTypedHolder] = useState<string>();
  const [iban, setIban] = useState("");
  const [isIbanInvalid, setIbanInvalid] = useState(false);
  const [isExpanded, setExpanded] = useState(false);
  const [error, setError] = useState<string>();
  // A prefilled holder does not count as unsaved input, as nobody typed it.
  useUnsavedChanges(typedHolder !== undefined || iban !== "", submit.isPending);
  // Clearing the field stores "", which ?? keeps, so the legal name does not jump back in while
  // the user is retyping.
  const holder = typedHolder ?? profile.data?.legalName.trim() ?? "";

  async function prepare(): Promise<boolean> {
    // The mandate's version and locale are sent along, so nothing goes out before its text has
    // loaded. The pending check stops a second submission while one is running.
    if (!mandate.data || submit.isPending) return false;
    const accountHolderName = holder.trim();
    const isValid = isValidIban(iban);
    // Both fields are judged in one pass. A blank holder with a bad IBAN shows both messages; a
    // filled holder with a bad IBAN clears the general error and marks just the IBAN field.
    if (!accountHolderName || !isValid) {
      setIbanInvalid(!isValid);
      setError(accountHolderName ? undefined : t("holderMissing"));
      return false;
    }
    if (!sessionEmail) {
      setError(t("failed"));
      return false;
    }
    setError(undefined);
    try {
      await submit.mutateAsync({
        accountHolderName,
        iban: normalizeIban(iban),
        email: sessionEmail,
        mandateTextVersion: mandate.data.version,
        mandateLocale: mandate.data.locale,
      });
    } catch (failure) {
      // A failure without an entry in FAILURES falls back to the general message.
      setError(t(byReason(failure, FAILURES) ?? "failed"));
      return false;
    }
    // Called outside the try, so an exception thrown by the parent's callback is not reported as a
    // refused submission.
    onSubmitted();
    return true;
  }
  // Without a dependency list the handle is renewed after every render. An empty list would keep
  // the first prepare(), which sees a blank IBAN and possibly no mandate.
  useImperativeHandle(handle, () => ({ prepare }));

  // Tests presence alone, so a malformed IBAN leaves the button enabled and gets its message from
  // prepare().
  const isIncomplete = !mandate.data || !holder.trim() || !iban.trim() || !sessionEmail;
  return (
    <form
      noValidate
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        // With a handle the larger form decides when to submit, so pressing Enter in a field must
        // not send the mandate early.
        if (!handle) void prepare();
      }}
    >
      {directDebitSetup?.state === TmsCheckoutStatus.FAILED && (
        <p role="alert" className="text-destructive text-sm">
          {t("directDebitFailed", { last4: directDebitSetup.ibanLast4 })}
        </p>
      )}
      <StandardInput
        size="sm"
        label={t("holder")}
        required
        maxLength={140}
        autoComplete="off"
        disabled={submit.isPending}
        value={holder}
        onChange={({ currentTarget }) => {
          setTypedHolder(currentTarget.value);
          setError(undefined);
        }}
      />
      <StandardInput
        size="sm"
        label={t("iban")}
        errorText={isIbanInvalid ? t("ibanInvalid") : undefined}
        required
        maxLength={42}
        autoComplete="off"
        spellCheck={false}
        disabled={submit.isPending}
        value={iban}
        onChange={({ currentTarget }) => {
          setIban(currentTarget.value);
          setIbanInvalid(false);
        }}
      />
      {!mandate.data && (
        <NotRead
          of={mandate}
          inline
          failed={t("mandateLoadFailed")}
          waiting={<Skeleton className="h-24 w-full rounded-lg" />}
        />
      )}
      {mandate.data && (
        <div className="text-sm text-trovela-grey">
          <p
            id={textId}
            lang={mandate.data.locale}
            className={cn("whitespace-pre-line", !isExpanded && "line-clamp-2")}
          >
            {mandate.data.text}
          </p>
          <Button
            variant="link"
            size="auto"
            className="mt-1 text-sm"
            aria-expanded={isExpanded}
            aria-controls={textId}
            onClick={() => setExpanded(!isExpanded)}
          >
            {isExpanded ? t("hideMandate") : t("showMandate")}
          </Button>
        </div>
      )}
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
      {!handle && (
        <Button type="submit" size="sm" className="self-start" disabled={submit.isPending || isIncomplete}>
          {submit.isPending && <Spinner className="size-4" />}
          {submit.isPending ? t("directDebitSettingUp") : t("acceptMandate")}
        </Button>
      )}
    </form>
  );
}
