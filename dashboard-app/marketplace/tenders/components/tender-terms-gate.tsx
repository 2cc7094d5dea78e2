/*
 * Shows the terms a carrier has to confirm, with their documents and a contact, above a footer of
 * buttons. The terms scroll while the footer keeps its place. Confirming goes through the runner
 * that the caller passes in, together with a check that applies the gate rule to a fresh reading
 * of the tender: once it is no longer gated, the confirmation has arrived. Pending and failure
 * live in that runner, so nothing is stored here.
 */
import { Info } from "lucide-react";
import type { TenderInvitation } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import type { TenderActionRunner } from "../data/use-tender-action";
import type { TenderActions } from "../data/use-tender-invitation";
import { tenderTermsGate } from "../rules/invitation-status";
import { TenderContactLine } from "./tender-contact-line";
import { TenderDocumentsSection } from "./tender-documents-section";
import { TenderFailureText } from "./tender-failure-text";

type TenderTermsGateProps = {
  invitation: TenderInvitation;
  /**
   * Undefined as long as the organization or the tender is not known. The terms can still be read
   * then, but the whole footer is left out, the close button included.
   */
  client: TenderActions | undefined;
  /**
   * The runner also serves other deeds, so its failure may belong to one of them. That is why the
   * footer names confirmTerms as the kind it reports.
   */
  action: TenderActionRunner;
  gate: ReturnType<typeof tenderTermsGate>;
  /**
   * When false, the decline button is left out, not merely disabled.
   */
  canDecline: boolean;
  onDecline: () => void;
  onClose: () => void;
};

/** What a carrier promises before a confidential tender shows its details. */
export function TenderTermsGate({
  invitation,
  client,
  action: { run, pending, failure },
  gate,
  canDecline,
  onDecline,
  onClose,
}: TenderTermsGateProps) {
  const t = useTranslations("tenders.invitation");
  // Whichever deed is under way blocks both declining and confirming, so that two answers don't
  // cross. Closing stays possible, and the spinner turns only for confirmTerms.
  const isBusy = pending !== undefined;
  return (
    <>
      <div className="thin-scrollbar flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-6 text-sm">
        <p className="flex gap-2 rounded-md bg-sky-surface p-3 text-sky-text">
          <Info aria-hidden="true" className="size-4 shrink-0 translate-y-0.5" />
          {t("gate.notice")}
        </p>
        <div className="rounded-lg border border-trovela-creme p-4">
          <h3 className="font-semibold">{t("gate.confirmHeading")}</h3>
          <p className="mt-2 whitespace-pre-line">{gate.text}</p>
          {gate.documents.length > 0 && <TenderDocumentsSection attachments={gate.documents} client={client} />}
        </div>
        <TenderContactLine label={t("gate.contact")} contact={invitation.contact} />
      </div>
      {client && (
        <footer
          data-page-foot=""
          className="flex shrink-0 flex-wrap items-center gap-2 border-trovela-creme border-t px-6 py-4"
        >
          <div className="min-w-40 flex-1">
            <TenderFailureText failure={failure} kinds={["confirmTerms"]} />
          </div>
          <Button variant="ghost" size="chat" className="h-10" onClick={onClose}>
            {t("bar.close")}
          </Button>
          {canDecline && (
            <Button variant="outline" size="chat" className="h-10" disabled={isBusy} onClick={onDecline}>
              {t("bar.decline")}
            </Button>
          )}
          <Button
            size="chat"
            className="h-10"
            disabled={isBusy}
            onClick={() => run("confirmTerms", null, client.confirmTerms, (now) => !tenderTermsGate(now).gated)}
          >
            {pending === "confirmTerms" && <Spinner />}
            {t("gate.confirm")}
          </Button>
        </footer>
      )}
    </>
  );
}
