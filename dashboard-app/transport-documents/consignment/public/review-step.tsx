/*
 * Loads a note with the review token, keeps it up to date by polling, and lets the reader sign,
 * refuse or download it. ReviewStep owns the query and the screens for waiting and failure; Review
 * holds the form and works out from the current revision whether this role may decide now. That
 * one answer chooses between the form with two decision buttons and a download button. A decision
 * is followed by a refetch, so what the page says afterwards comes from the server's note and not
 * from local state. An expired session leads back to the phone step.
 */
import { useQuery } from "@tanstack/react-query";
import { CircleCheck, CircleX, Download, FileText } from "lucide-react";
import { useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { openDocumentDownload } from "#app/transport-documents";
import {
  type ConsignmentAttachment,
  ConsignmentFormat,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
  ConsignmentStatus,
  type GetConsignmentReviewResponse,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import { ConsignmentConsentText } from "../components/consent-text";
import { ConsignmentFailure } from "../components/consignment-dialog";
import { ConsignmentSummary } from "../components/consignment-summary";
import { MAX_SIGNER_NAME_LENGTH } from "../components/sign-dialog";
import type { ConsignmentLinkClient } from "../data/consignment-clients";
import { consignmentPublicQueryKeys } from "../data/consignment-queries";
import { classifyConsignmentLinkError } from "../rules/failures";
import {
  consignmentDocumentNumber,
  consignmentTitleKey,
  isRevisionEvidenceSealed,
  revisionHasParty,
} from "../rules/note-facts";
import { reviewPollingMs } from "../rules/review-polling";
import { consignmentRoleKey } from "../rules/stage";
import { PageSpinner, PublicNoteLayout } from "./public-note-layout";
import { emptyReservation, type ReservationDraft, ReservationFields } from "./reservation-fields";
import { SignPageFailure } from "./sign-page-failure";

const { ACCEPT, REFUSE } = ConsignmentSignatureDecision;

type ReviewStepProps = {
  token: string;
  reviewToken: string;
  client: ConsignmentLinkClient;
  isOnline: boolean;
  /** The phone has to be confirmed again. */
  onExpired: () => void;
};

/** The note itself, to read and to sign. */
export function ReviewStep({ token, reviewToken, client, isOnline, onExpired }: ReviewStepProps) {
  const t = useTranslations("consignments");
  const { data, error, refetch } = useQuery({
    queryKey: consignmentPublicQueryKeys.review(token, reviewToken),
    // Link token and review token go together here, and both are in the query key, so confirming
    // the phone again starts a fresh entry.
    queryFn: ({ signal }) => client.getConsignmentReview({ token, reviewToken }, { signal }),
    // The pace depends on the last answer and on how many answers there have been, so it is worked
    // out anew after each one.
    refetchInterval: ({ state }) => reviewPollingMs(state.data, state.dataUpdateCount),
    retry: false,
    gcTime: 0,
    meta: { silent: true },
  });
  // Asks for missing data and not for an error: when a later poll fails, the last note stays on
  // screen. For an expired session the retry button returns to the phone step, since repeating the
  // request with the same token would not help; for other failures it refetches.
  if (!data) {
    return (
      <PublicNoteLayout>
        {error ? (
          <SignPageFailure
            failure={classifyConsignmentLinkError(error)}
            onRetry={classifyConsignmentLinkError(error) === "expired" ? onExpired : refetch}
          />
        ) : (
          <PageSpinner label={t("signPage.title")} />
        )}
      </PublicNoteLayout>
    );
  }
  // A refetch changes the review prop while the component stays mounted, so a half-typed name and
  // reservations survive polling.
  return <Review {...{ reviewToken, client, isOnline, onExpired }} review={data} refresh={refetch} />;
}

type Signature = {
  revisionId: string;
  /**
   * Taken with the id from the revision on screen, so the request names the exact content the
   * signer had before him.
   */
  revisionSha256: string;
  signerName: string;
  decision: typeof ACCEPT | typeof REFUSE;
  reservations: { lineId: string; reason: string; photoRefs: string[] }[];
};

type ReviewProps = Pick<ReviewStepProps, "reviewToken" | "client" | "isOnline" | "onExpired"> & {
  review: GetConsignmentReviewResponse;
  refresh: () => Promise<unknown>;
};

function Review({ reviewToken, client, isOnline, onExpired, review, refresh }: ReviewProps) {
  const t = useTranslations("consignments");
  const nameField = useRef<HTMLInputElement>(null);
  const [name, setName] = useState("");
  const [isNameMissing, setNameMissing] = useState(false);
  const [isReasonMissing, setReasonMissing] = useState(false);
  const [reservations, setReservations] = useState<ReservationDraft[]>([]);
  const { consignment: note, role, readOnly } = review;
  const revision = note?.currentRevision;
  const contents = revision?.contents;
  // Whatever role is not the consignee's is treated as the sender. The result is also the key
  // under which the party's name is looked up in the contents.
  const party = consignmentRoleKey(role) === "consignee" ? "consignee" : "sender";
  // Holds a refusal as well as an acceptance. Once there is one for this role the form is closed,
  // so a party decides once per revision.
  const own = revision?.acceptances.find((acceptance) => acceptance.role === role);
  // The recipient signs for goods that the carrier has taken over.
  const isWaiting =
    party === "consignee" && revision !== undefined && !revisionHasParty(revision, ConsignmentPartyRole.CARRIER);
  // Says whether a signature is still possible in principle: not for a read-only copy, a role that
  // has decided, a note that is not electronic, or one in another state than these two.
  const isOpen =
    !readOnly &&
    !own &&
    note?.mode === ConsignmentFormat.ELECTRONIC &&
    [ConsignmentStatus.ISSUED, ConsignmentStatus.AWAITING_SENDER].includes(note.state);
  // Open and due differ for a consignee before the carrier has signed. An issued electronic note
  // is then open but waiting, and the page says "not yet due". With the carrier's acceptance it
  // becomes due and the form appears. After the consignee's own decision it is no longer open, and
  // the footer offers the download.
  const isDue = isOpen && !isWaiting;

  const decide = useChange({
    send: (signature: Signature, requestId) =>
      client.acceptConsignment({ ...signature, reviewToken, authorizedToRepresentParty: true, requestId }),
    ifUnanswered: "again",
    // A note that has been signed, or has changed in the meantime, shows what it says now.
    onSettled: refresh,
    // The form sits at the end of the page, while the notice about one's own decision appears near
    // the top.
    onSuccess: () => scrollTo({ top: 0 }),
  });
  const download = useChange({
    // An attachment asks for that file, and undefined asks for the PDF of the note. Sharing one
    // change means that one download runs at a time and that all of them report errors in the same
    // place.
    send: async (attachment: ConsignmentAttachment | undefined) => {
      const file = attachment?.file;
      const { url } = file
        ? await client.createConsignmentAttachmentDownload({ reviewToken, attachmentId: file.id })
        : await client.createConsignmentDownload({ reviewToken, revisionId: revision?.id ?? "" });
      // An attachment without a name is saved as "document.pdf", and the note takes its document
      // number as its name.
      openDocumentDownload(
        url,
        file ? file.fileName || "document.pdf" : `${note ? consignmentDocumentNumber(note) : "cmr"}.pdf`,
      );
    },
    ifUnanswered: "again",
  });
  // Reached when the session ran out between reading and deciding. onExpired drops the review
  // token in the parent, which brings back the phone step. The hooks all stand above this return,
  // because React needs them in the same order on every render.
  if (decide.error && classifyConsignmentLinkError(decide.error) === "expired") {
    return (
      <PublicNoteLayout>
        <SignPageFailure failure="expired" onRetry={onExpired} />
      </PublicNoteLayout>
    );
  }
  if (!note || !revision || !contents) return null;

  function submit(decision: typeof ACCEPT | typeof REFUSE) {
    // A refusal needs at least one reason that is more than spaces. An acceptance may go without
    // reservations, or carry some.
    const lacksReason = decision === REFUSE && !reservations.some(({ reason }) => reason.trim());
    // Both flags are set on each attempt, so a missing name and a missing reason are marked
    // together and old marks are cleared.
    setNameMissing(!name.trim());
    setReasonMissing(lacksReason);
    // The error needs a field to appear on, so a refusal without entries opens a blank one.
    if (lacksReason && reservations.length === 0) setReservations([emptyReservation()]);
    // The name comes first: if both are missing, the focus goes there. Nothing is sent until name
    // and reason are in order.
    if (!name.trim()) nameField.current?.focus();
    else if (!lacksReason) {
      // The empty fallbacks are there for the type checker, as the narrowing by the return above
      // does not reach into a function declaration. Reservations with a blank reason are left out
      // and the others trimmed: " dented " and "" become a single entry with "dented".
      decide.mutate({
        revisionId: revision?.id ?? "",
        revisionSha256: revision?.sha256 ?? "",
        signerName: name.trim(),
        decision,
        reservations: reservations.flatMap(({ lineId, reason }) =>
          reason.trim() ? [{ lineId, reason: reason.trim(), photoRefs: [] }] : [],
        ),
      });
    }
  }

  // Until the archived PDF is final, the download button is disabled and says that it is being
  // prepared.
  const isPdfReady = revision.archiveState === DocumentRenderStatus.FINAL;
  // Entries without a file have no id to download by and no name to show.
  const attachments = review.attachments.filter(({ file }) => file);
  // Compares by identity with what the running download was started with. Called without an
  // argument it matches undefined, which stands for the note itself, so the spinner appears on the
  // button that was pressed.
  const isRunning = (attachment?: ConsignmentAttachment) => download.isPending && download.variables === attachment;
  // Without a connection neither decision can be sent, though the name and reservations can still
  // be filled in.
  const isLocked = decide.isPending || !isOnline;
  // While a decision is due its two buttons take the footer, and the PDF of the note is not
  // offered until that is over. The spinner follows the decision that was sent, while both buttons
  // are locked.
  const footer = isDue ? (
    <>
      <ConsignmentFailure error={decide.error} />
      <div className="flex gap-2">
        <Button variant="outline" className="flex-1 px-3" disabled={isLocked} onClick={() => submit(REFUSE)}>
          {decide.isPending && decide.variables.decision === REFUSE && <Spinner className="size-5" />}
          {t("signPage.refuse")}
        </Button>
        <Button className="flex-1 px-3" disabled={isLocked} onClick={() => submit(ACCEPT)}>
          {decide.isPending && decide.variables.decision === ACCEPT && <Spinner className="size-5" />}
          {t("signPage.accept")}
        </Button>
      </div>
    </>
  ) : (
    <Button className="w-full" disabled={!isPdfReady || download.isPending} onClick={() => download.mutate(undefined)}>
      {isRunning() || !isPdfReady ? <Spinner className="size-5" /> : <Download aria-hidden="true" />}
      {t(isPdfReady ? "sign.download" : "pdfPreparing")}
    </Button>
  );

  return (
    <PublicNoteLayout reference={consignmentDocumentNumber(note)} footer={footer}>
      <header className="flex flex-col gap-1">
        <h1 className="font-semibold text-2xl">{t(consignmentTitleKey(contents))}</h1>
        <p className="text-trovela-grey">
          {joinFacts([consignmentDocumentNumber(note), t("version", { number: revision.number })])}
        </p>
      </header>
      {!isOnline && <p role="status">{t("signPage.offline")}</p>}
      {review.signedRevisionId && <p role="status">{t("signPage.newerVersion")}</p>}
      {own && <OwnDecision isRefused={own.decision === REFUSE} isSealed={isRevisionEvidenceSealed(revision)} />}
      {!readOnly && !own && !isDue && <p role="status">{t(isOpen ? "signPage.notYetDue" : "signPage.notDue")}</p>}
      <div className="rounded-xl border p-4">
        <ConsignmentSummary contents={contents} />
      </div>
      {attachments.length > 0 && (
        <section className="flex flex-col gap-2">
          <h2 className="font-semibold">{t("signPage.documents")}</h2>
          {attachments.map((attachment) => (
            <Button
              key={attachment.file?.id}
              variant="outline"
              size="sm"
              className="justify-start"
              disabled={attachment.archiveState !== DocumentRenderStatus.FINAL || download.isPending}
              onClick={() => download.mutate(attachment)}
            >
              {isRunning(attachment) ? <Spinner className="size-4" /> : <FileText aria-hidden="true" />}
              <span className="truncate">{attachment.file?.fileName}</span>
            </Button>
          ))}
        </section>
      )}
      <ConsignmentFailure error={download.error} />
      {isDue && (
        <section className="flex flex-col gap-4">
          <p className="font-semibold">{t("signPage.as", { role: party })}</p>
          <Input
            ref={nameField}
            label={t("sign.name")}
            autoComplete="name"
            maxLength={MAX_SIGNER_NAME_LENGTH}
            disabled={decide.isPending}
            errorText={isNameMissing && !name.trim() ? t("required") : undefined}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          <ReservationFields
            goods={contents.goods}
            reservations={reservations}
            onChange={setReservations}
            isReasonMissing={isReasonMissing}
            disabled={decide.isPending}
          />
          <ConsignmentConsentText party={contents[party]?.legalName ?? ""} version={revision.procedureVersion} />
        </section>
      )}
    </PublicNoteLayout>
  );
}

/**
 * Confirms the reader's own decision. It appears as soon as the decision is in the note, and its
 * second line changes when a later poll finds the revision's evidence sealed.
 */
function OwnDecision({ isRefused, isSealed }: { isRefused: boolean; isSealed: boolean }) {
  const t = useTranslations("consignments.signPage");
  const Icon = isRefused ? CircleX : CircleCheck;
  return (
    <div role="status" className="flex gap-3 rounded-xl bg-trovela-surface p-4">
      <Icon aria-hidden="true" className={`size-6 shrink-0 ${isRefused ? "text-destructive" : "text-green-text"}`} />
      <div>
        <p className="font-semibold">{t(isRefused ? "refused" : "signed")}</p>
        <p className="text-sm text-trovela-grey">{t(isSealed ? "sealed" : "sealing")}</p>
      </div>
    </div>
  );
}
