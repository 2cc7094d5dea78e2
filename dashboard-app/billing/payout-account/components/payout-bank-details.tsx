/*
 * Shows the latest payout account of an organization and runs the form that replaces it. Typed
 * values, the chosen proof and the id of the account last seen are kept in state here, while the
 * fields and the proof section only display them and report back. A save first stores the account,
 * then uploads a chosen proof, then empties the form and tells the surrounding screen. That screen
 * may take over the buttons: it then gets a controller with the body, the flags and the actions,
 * and the ones built in are left out.
 */
import { type ReactNode, useRef, useState } from "react";
import {
  classifyPayoutDestinationError,
  isProofUploadAllowed,
  type PayoutDestinationClient,
  payoutDestinationStatusView,
  usePayoutDestinations,
} from "#app/billing/payout-destinations";
import { formatIban } from "#app/plans-payments/iban";
import { hasFailedToLoad, useDateFormats } from "#app/runtime";
import { hasChanges, useUnsavedChanges } from "#app/runtime/records";
import {
  DocumentReadingNotice,
  documentReadingPrefill,
  fillEmptyFields,
  toVerificationDocumentReading,
  useDocumentReadingOnPick,
} from "#app/verification/identity";
import {
  DiscardChangesDialog,
  focusFirstInvalidField,
  ReadinessAlert,
  ReadinessPendingStatus,
} from "#app/verification/readiness";
import { type PayoutDestination, PayoutDestinationStatus } from "#sdk/gen/payments/v1/payout_destination_pb";
import { VerificationDocumentKind } from "#sdk/gen/payments/v1/verification_document_reading_pb";
import { useTranslations } from "#ui/environment";
import { Badge, Button, cn } from "#ui/foundation";
import { nextFocusRef, useLeave } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { useBankAccountConfirmation, useBankDetailsSaving } from "../data/use-bank-details-saving";
import { usePlatformTermsAcceptance } from "../data/use-platform-terms-acceptance";
import { bankFormGaps, EMPTY_BANK_FORM, PAYOUT_DESTINATION_BADGES } from "../rules/bank-form";
import { platformTermsState } from "../rules/platform-terms";
import { BankDetailFields } from "./bank-detail-fields";
import { BankProofSection, useBankProofUpload } from "./bank-proof-section";
import { PlatformTermsAcceptance } from "./platform-terms-acceptance";
import { platformTermsLinkRenderer } from "./platform-terms-link";

/** What a screen that embeds the bank details needs to steer them. */
export type BankDetailsController = {
  body: ReactNode;
  editing: boolean;
  hasAccount: boolean;
  dirty: boolean;
  /**
   * False while something is missing. Calling submit is still useful then: it marks the gaps and
   * saves nothing.
   */
  canSubmit: boolean;
  pending: boolean;
  /**
   * In the editor, this says that the form wants a proof and no file is chosen. Outside it, this
   * says that the stored account still needs one.
   */
  proofMissing: boolean;
  submit: () => void;
  /** Open and close the editor; null where that is not offered. */
  start: (() => void) | null;
  cancel: (() => void) | null;
};

/** For while there is nothing to steer: it loads, or the member has no right. */
export const inactiveBankDetailsController = (body: ReactNode): BankDetailsController => ({
  body,
  editing: false,
  hasAccount: false,
  dirty: false,
  canSubmit: false,
  pending: false,
  proofMissing: false,
  // Does nothing, so a screen can call it without a check, unlike start and cancel.
  submit: () => {},
  start: null,
  cancel: null,
});

export type PayoutBankDetailsOptions = {
  /** The surrounding screen has a title of its own. */
  embedded?: boolean;
  /**
   * Opens the form unasked while there is no account, until somebody opens or closes it.
   */
  startWhenEmpty?: boolean;
  saveLabel?: string;
  /**
   * Called after the account is stored, even if the upload of its proof failed. The flag says
   * whether a proof is still needed.
   */
  onSaved?: (needsProof: boolean) => void;
  /** The bank proof is chosen together with new details. */
  proofWithDraft?: boolean;
  defaultAccountHolderName?: string;
  /** Saving accepts the terms that apply. */
  termsAtSubmit?: boolean;
  /**
   * Given this function, the component draws no buttons for saving, changing or cancelling; the
   * caller builds them from the controller.
   */
  children?: (controller: BankDetailsController) => ReactNode;
};

type PayoutBankDetailsProps = PayoutBankDetailsOptions & {
  organizationId: string;
  client: PayoutDestinationClient;
  companyAccount: boolean;
  onReauthenticate: () => void;
};

/** The bank account on which the platform pays a company, and the form to change it. */
export function PayoutBankDetails({
  organizationId,
  client,
  companyAccount,
  onReauthenticate,
  embedded = false,
  startWhenEmpty = false,
  saveLabel,
  onSaved,
  proofWithDraft = false,
  defaultAccountHolderName = "",
  termsAtSubmit = false,
  children: steer,
}: PayoutBankDetailsProps) {
  const render = steer ?? (({ body }) => body);
  const t = useTranslations("payoutBank");
  const tForm = useTranslations("payoutBankForm");
  const payouts = usePayoutDestinations(organizationId);
  const { data } = payouts;
  const saving = useBankDetailsSaving(organizationId, client);
  const confirmation = useBankAccountConfirmation(organizationId, client);
  const upload = useBankProofUpload({ organizationId, client });
  const terms = usePlatformTermsAcceptance(organizationId, client);
  const reading = useDocumentReadingOnPick(organizationId);

  // The measure for unsaved input: a holder name that was filled in by default doesn't count as
  // typed.
  const emptyForm = { ...EMPTY_BANK_FORM, accountHolderName: defaultAccountHolderName };
  // Null until somebody opens or closes the form; as long as it is null, startWhenEmpty decides.
  const [isOpen, setOpen] = useState<boolean | null>(null);
  /** The latest account when the form was opened: a newer one is a colleague's and stays. */
  const [seenId, setSeenId] = useState("");
  // Null while nothing is typed. The draft then follows the default holder name, even if that
  // arrives after the first render.
  const [typed, setTyped] = useState<typeof EMPTY_BANK_FORM | null>(null);
  const draft = typed ?? emptyForm;
  // Reading a document takes time, and its callback would see only the draft from the render in
  // which it began. It looks here instead, so code that sets the typed values has to write this
  // ref too.
  const latestDraft = useRef(draft);
  const [isOwnershipConfirmed, setOwnershipConfirmed] = useState(false);
  const [file, setFile] = useState<File | null>(null);
  const [isProofRefused, setProofRefused] = useState(false);
  const [areGapsShown, setGapsShown] = useState(false);

  // Saving, confirming and uploading lock the form together. Accepting the terms has a pending
  // flag of its own.
  const pending = saving.isPending || confirmation.isPending || upload.isPending;
  // A chosen file is unsaved input as well, even with no text typed. The tick for ownership alone
  // is not.
  const isTyped = hasChanges(emptyForm, draft) || file !== null;
  useUnsavedChanges(isTyped, pending, DiscardChangesDialog);
  const leave = useLeave();

  // React needs the same hooks in the same order at each render, so new ones belong above this
  // early return.
  if (!data) {
    const waiting = hasFailedToLoad(payouts) ? (
      <LoadFailure inline message={t("errors.unavailable")} onRetry={payouts.refetch} />
    ) : (
      <ReadinessPendingStatus label={t("loading")} />
    );
    return render(inactiveBankDetailsController(waiting));
  }

  // The first entry counts as the latest account, here and after a conflict in submit.
  const [latest] = data.destinations;
  // A choice once made wins, including false: a form that was closed doesn't open again by itself.
  const editing = isOpen ?? (startWhenEmpty && !latest);
  const termsState = platformTermsState(data);
  // Empty when saving accepts no terms: the note in the form is then left out and the save gets
  // null. A version made of blanks counts as none.
  const offeredTerms = termsAtSubmit && !data.platformTermsAccepted ? data.platformTermsVersion.trim() : "";
  // Undefined says that the form asks for no proof, null that it asks and none is chosen yet.
  const gaps = bankFormGaps({ draft, isOwnershipConfirmed, proof: proofWithDraft ? file : undefined });

  // Writes the ref and the state together, so that a reading which ends later builds on the newest
  // text. Setting it open also keeps a form that opened by itself from closing when an account
  // turns up during typing.
  function change(changes: Partial<typeof draft>) {
    latestDraft.current = { ...draft, ...changes };
    setTyped(latestDraft.current);
    setOpen(true);
  }
  // Serves opening and closing alike, so the form starts empty each time. It notes the latest
  // account of this moment, which submit later sends as the one it expects. The upload is left out
  // on purpose of its message: if a proof fails after a save, the section for the stored account
  // can still say so.
  function reset(open: boolean) {
    setOpen(open);
    setSeenId(latest?.id ?? "");
    setTyped(null);
    setFile(null);
    setProofRefused(false);
    setOwnershipConfirmed(false);
    setGapsShown(false);
    reading.clear();
    saving.reset();
    confirmation.reset();
  }
  function pick(proof: File) {
    // A refused file only raises the message; a file accepted earlier stays chosen, and no reading
    // starts.
    const isTaken = isProofUploadAllowed(proof.type, proof.size);
    setProofRefused(!isTaken);
    if (!isTaken) return;
    setFile(proof);
    setOpen(true);
    // The ref may still hold older values, for example if the form was reset and nothing has been
    // typed since.
    latestDraft.current = draft;
    const { accountHolderName, iban } = draft;
    const kind = VerificationDocumentKind.BANK_PROOF;
    reading.read({
      file: proof,
      kind,
      typed: { accountHolderName, iban },
      // Runs when the reading is done, perhaps after more typing, so it works from the ref and not
      // from the draft above.
      onResult: (result) => {
        const current = latestDraft.current;
        const suggested = documentReadingPrefill(kind, result.reading, result.iban);
        // Compares with the fields as they are now: a holder typed during the reading counts as
        // filled, while an IBAN that is still empty can take the suggestion.
        const taken = fillEmptyFields({ accountHolderName: current.accountHolderName, iban: current.iban }, suggested);
        // With nothing taken over, the draft stays untouched and the reading isn't marked as
        // prefilled.
        if (Object.keys(taken).length === 0) return;
        // The last spread adds something only if an IBAN was taken over, and then puts its
        // formatted text in place of the raw one.
        latestDraft.current = { ...current, ...taken, ...(taken.iban && { iban: formatIban(taken.iban) }) };
        setTyped(latestDraft.current);
        reading.markPrefilled();
      },
    });
  }

  async function submit() {
    // The surrounding screen can call this too, so it can't rely on a disabled button.
    if (pending) return;
    if (gaps.length > 0) {
      setGapsShown(true);
      // The messages appear only after the state change is rendered; waiting for the next frame
      // lets them be in place before the focus moves.
      requestAnimationFrame(() => focusFirstInvalidField(new Set(gaps)));
      return;
    }
    // An account that was stored although the save failed must not close the form.
    setOpen(true);
    try {
      // Sends the account that was seen when the form was opened, so that a newer one leads to a
      // conflict and is not replaced unnoticed.
      const { destination, termsIssue } = await saving.mutateAsync({
        draft,
        expectedLatestDestinationId: seenId,
        termsVersion: offeredTerms || null,
      });
      // The account is stored even if the terms met a problem. The issue kept here brings up the
      // separate acceptance once the form is closed, also where saving should have covered it.
      terms.setIssue(termsIssue);
      // By now the account is stored, so a failed upload must not look like a failed save. It
      // becomes null, the form closes, and the proof section can ask again.
      const proof = file && (await upload.mutateAsync({ destination, file }).catch(() => null));
      reset(false);
      // The destination is the answer from before the upload, so its status is asked only if no
      // proof went through.
      onSaved?.(!proof && payoutDestinationStatusView(destination).needsProof);
    } catch (refusal) {
      // The form says why. Whoever saves again after that means the account that is the latest now.
      if (classifyPayoutDestinationError(refusal) !== "conflict") return;
      const { data: now } = await payouts.refetch();
      setSeenId(now?.destinations[0]?.id ?? "");
    }
  }

  // An error from saving goes before one from confirming, and reset clears both. Errors of the
  // upload are shown by the proof section.
  const failure = saving.error ?? confirmation.error;
  const outcome = failure && classifyPayoutDestinationError(failure);
  const needsProof = latest ? payoutDestinationStatusView(latest).needsProof : false;
  const start = editing ? null : () => reset(true);
  // Without an account there is nothing to go back to, so no cancel is offered. The reset is
  // handed to leave and happens only when that runs it.
  const cancel = editing && latest ? () => leave(() => reset(false)) : null;

  // The stored account with its confirmation and proof section gives way to the fields while the
  // form is open. Gaps are passed down only after an attempt to save, so a fresh form shows no
  // errors. Where saving accepts the terms, the separate acceptance stays hidden unless that left
  // an issue.
  const body = (
    <div ref={nextFocusRef} className="flex flex-col gap-5">
      {!embedded && <h2 className="font-semibold text-lg">{t("title")}</h2>}
      {latest && !editing && <CurrentAccount destination={latest} />}
      {latest?.status === PayoutDestinationStatus.DRAFT && !editing && (
        <div className="flex flex-col items-start gap-3 text-sm">
          <p>{companyAccount ? tForm("ownershipCompany") : tForm("ownership")}</p>
          <Button size="sm" className="px-4" disabled={pending} onClick={() => confirmation.mutate(latest)}>
            {tForm("confirmAccount")}
          </Button>
        </div>
      )}
      {latest && !editing && <BankProofSection destination={latest} companyAccount={companyAccount} upload={upload} />}
      {editing && (
        <BankDetailFields
          draft={draft}
          onChange={change}
          isOwnershipConfirmed={isOwnershipConfirmed}
          onOwnershipChange={setOwnershipConfirmed}
          companyAccount={companyAccount}
          disabled={pending}
          gaps={areGapsShown ? gaps : []}
          proof={proofWithDraft ? { file, isRefused: isProofRefused, onPick: pick, reading } : undefined}
        />
      )}
      {editing && offeredTerms && (
        <p className="text-sm text-trovela-grey">
          {t.rich("termsUpdate.body", { version: offeredTerms, terms: platformTermsLinkRenderer(offeredTerms) })}
        </p>
      )}
      {outcome && (
        <ReadinessAlert title={t(`errors.${outcome}`)}>
          {outcome === "reauthenticate" && <SignInAgain onClick={onReauthenticate} />}
        </ReadinessAlert>
      )}
      {!editing && termsState.kind === "accept" && (!termsAtSubmit || terms.issue) && (
        <PlatformTermsAcceptance
          copy="update"
          version={termsState.version}
          issue={terms.issue}
          pending={terms.pending}
          onAccept={() => terms.accept(termsState.version)}
        />
      )}
      {!steer && (
        <div className="flex flex-wrap gap-2">
          {editing && (
            <Button size="sm" className="px-4" disabled={pending} onClick={submit}>
              {saveLabel ?? t("save")}
            </Button>
          )}
          {start && (
            <Button variant={latest ? "outline" : "default"} size="sm" className="px-4" onClick={start}>
              {latest ? t("change") : t("add")}
            </Button>
          )}
          {cancel && (
            <Button variant="secondary" size="sm" className="px-4" disabled={pending} onClick={cancel}>
              {t("cancel")}
            </Button>
          )}
        </div>
      )}
    </div>
  );

  // Outside the editor, dirty and canSubmit are false whatever the state still holds. Cancel is
  // withheld while something runs, whereas the built-in button stays visible and is only disabled.
  return render({
    body,
    editing,
    hasAccount: latest !== undefined,
    dirty: editing && isTyped,
    canSubmit: editing && !pending && gaps.length === 0,
    pending,
    proofMissing: editing ? proofWithDraft && !file : needsProof,
    submit,
    start,
    cancel: pending ? null : cancel,
  });
}

/**
 * Offered when a save or a confirmation was refused until the user signs in again.
 */
function SignInAgain({ onClick }: { onClick: () => void }) {
  const t = useTranslations("payoutBankForm");
  return (
    <Button variant="outline" size="chat" onClick={onClick}>
      {t("signInAgain")}
    </Button>
  );
}

/** The account that is paid, or that waits to be. */
function CurrentAccount({ destination }: { destination: PayoutDestination }) {
  const t = useTranslations("payoutBankForm");
  const dates = useDateFormats();
  // The day from which the account is usable is shown only in the status "waiting" and if one is
  // known; a correction note appears in whatever status it comes with.
  const { status, maskedIban, accountHolderName, usableAfter, correctionNote } =
    payoutDestinationStatusView(destination);
  return (
    <section className="flex flex-col gap-2 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <span className="font-semibold text-base tabular-nums">{maskedIban}</span>
        <Badge variant={PAYOUT_DESTINATION_BADGES[status]}>{t(`status.${status}`)}</Badge>
      </div>
      <p className="text-trovela-grey">{accountHolderName}</p>
      {status === "waiting" && usableAfter && <p>{t("usableFrom", { date: dates.date(new Date(usableAfter)) })}</p>}
      {correctionNote && <p className={cn("text-destructive")}>{correctionNote}</p>}
      <DocumentReadingNotice reading={toVerificationDocumentReading(destination.proof?.reading)} />
    </section>
  );
}
