/*
 * Uploads the proof for a bank account that is already stored, and supplies the file picker that
 * the form for new details uses as well. The upload hook is called by the parent, which hands the
 * result to the section here; a picked file goes through it to the server. Once the attempt is
 * over, the hook has the accounts and the readiness loaded again, and the section follows the new
 * status of the account.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useRef } from "react";
import {
  classifyPayoutDestinationError,
  type PayoutDestinationClient,
  payoutDestinationStatusView,
  payoutDestinationsQueryKey,
} from "#app/billing/payout-destinations";
import { getDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { ReadinessFieldError, useInvalidateFleetMarketplaceReadiness } from "#app/verification/readiness";
import type { PayoutDestination } from "#sdk/gen/payments/v1/payout_destination_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { uploadBankProof } from "../data/upload-bank-proof";

/**
 * Guides the file dialog but doesn't bind it: a browser may let people pick other types all the
 * same.
 */
export const BANK_PROOF_ACCEPT = "application/pdf,image/jpeg,image/png";

type BankProofUploadInput = { organizationId: string; client: PayoutDestinationClient };

/** Hands in a bank proof, and reads anew what waits for it. */
export function useBankProofUpload({ organizationId, client }: BankProofUploadInput) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  return useChange({
    // The id comes from useChange and not from the caller, who passes only the account and the
    // file.
    send: ({ destination, file }: { destination: PayoutDestination; file: File }, proofId) =>
      uploadBankProof(client, destination, file, proofId),
    ifUnanswered: "again",
    // Meant for failures too: an upload that broke off may have changed the account on the server.
    onSettled: async () => {
      await Promise.all([
        queryClient.invalidateQueries({ queryKey: payoutDestinationsQueryKey(organizationId) }),
        refreshReadiness(),
      ]);
    },
  });
}

type HiddenPickerProps = { input: RefObject<HTMLInputElement | null>; onPick: (file: File) => void };

/**
 * Shows nothing itself. The caller keeps the ref and opens the dialog with a click on it.
 */
export function HiddenFilePicker({ input, onPick }: HiddenPickerProps) {
  return (
    <input
      ref={input}
      type="file"
      hidden
      accept={BANK_PROOF_ACCEPT}
      onChange={({ currentTarget }) => {
        // Taken out before the value is cleared, since clearing empties the list of files as well.
        const [file] = currentTarget.files ?? [];
        // The same file can be picked again.
        currentTarget.value = "";
        // A dialog that was closed without a choice gives no file.
        if (file) onPick(file);
      }}
    />
  );
}

type BankProofSectionProps = {
  destination: PayoutDestination;
  /** The account has to be the company's, not a person's. */
  companyAccount: boolean;
  /**
   * Shared with the form, so an upload that began there shows as running here too.
   */
  upload: ReturnType<typeof useBankProofUpload>;
};

/** Asks for the paper that shows who holds a bank account. */
export function BankProofSection({ destination, companyAccount, upload }: BankProofSectionProps) {
  const t = useTranslations("payoutBank");
  const input = useRef<HTMLInputElement>(null);
  const { needsProof, proofStatus } = payoutDestinationStatusView(destination);
  const { isPending, error } = upload;
  // A running upload keeps the section in place even if the account no longer asks for a proof, so
  // the spinner doesn't vanish halfway.
  if (!needsProof && !isPending) return null;

  // An earlier upload didn't come through. The hint gives way to the spinner during a new try and
  // to the message after a failed one.
  const isRetry = proofStatus === "upload_pending" || proofStatus === "scan_failed";
  // Two outcomes, "invalid" and "failed", have texts of their own for the proof; the others share
  // theirs with the bank form.
  const outcome = error && classifyPayoutDestinationError(error);
  // Without this kind of file transfer, a note takes the place of the button.
  const isSupported = getDashboardPlatform().capabilities.presignedFileTransfers;
  return (
    <section
      aria-label={t("proof.title")}
      className="flex flex-col items-start gap-3 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm"
    >
      <h3 className="font-semibold text-base">{t("proof.title")}</h3>
      <p className="text-trovela-grey">{companyAccount ? t("proof.hintCompany") : t("proof.hint")}</p>
      {isRetry && !isPending && !error && <p role="status">{t("proof.status.retry")}</p>}
      {outcome && (
        <ReadinessFieldError>
          {outcome === "invalid" || outcome === "failed" ? t(`proof.errors.${outcome}`) : t(`errors.${outcome}`)}
        </ReadinessFieldError>
      )}
      {isSupported ? (
        <>
          <Button size="chat" className="h-10" disabled={isPending} onClick={() => input.current?.click()}>
            {isPending && <Spinner className="size-4" />}
            {isPending ? t("proof.status.uploading") : t("proof.upload")}
          </Button>
          <HiddenFilePicker input={input} onPick={(file) => upload.mutate({ destination, file })} />
        </>
      ) : (
        <p>{t("proof.webOnly")}</p>
      )}
    </section>
  );
}
