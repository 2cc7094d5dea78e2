/*
 * Shows one consignment note as a card and carries out what the member may do with it.
 * `noteActions` lists the permitted actions, the card splits them into buttons and a menu, and
 * `run` turns a chosen one into a dialog, an invitation, a download or the issue request. The
 * parent supplies `note` and holds the open dialog; a detail query adds attachments, grants,
 * revisions and inspections, and polls while something is pending. After a change both sources are
 * reloaded through `changed`.
 */
import { useQuery } from "@tanstack/react-query";
import { Ellipsis } from "lucide-react";
import { useMemo } from "react";
import { carrierEngagementViewerRole } from "#app/orders";
import { useChange } from "#app/runtime/changes";
import { canAccessFleetControlCenter, type Roles } from "#app/session";
import { groupConsignmentPhotos } from "#app/transport-documents/proof";
import { findMissingConsignmentFields } from "#sdk/consignments";
import {
  type Consignment,
  ConsignmentFormat,
  ConsignmentNoConsigneeReason,
  ConsignmentPartyRole,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentFormat, DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Spinner } from "#ui/foundation";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { ConsignmentFailure } from "../components/consignment-dialog";
import { ConsignmentSignDialog } from "../components/sign-dialog";
import { PartySignatures, signatureOfAcceptance } from "../components/signature-list";
import { useConsignmentFormat } from "../components/use-consignment-format";
import type { ConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { noteShowing } from "../data/note-showing";
import { EditNoteDialog } from "../editor/edit-note-dialog";
import { classifyConsignmentError } from "../rules/failures";
import { awaitsSignature, type NoteAction, noteActions, SIGNATURE_CHECK_MS, stageOfNote } from "../rules/note-actions";
import { consignmentDocumentNumber, consignmentTitleKey } from "../rules/note-facts";
import type { ConsignmentStage } from "../rules/stage";
import { HandoverEvidence } from "./handover-evidence";
import { InviteDialog, ShareCopyDialog } from "./link-dialogs";
import { NoteDocuments } from "./note-documents";
import { ReasonDialog } from "./reason-dialog";
import { useNoteDownload } from "./use-note-download";
import { isDownloadable, VersionsDialog } from "./versions-dialog";
import { ConsignmentWalletButtons } from "./wallet-buttons";

const { FINAL } = DocumentRenderStatus;

/**
 * Only "edit" and "invite" carry data of their own. "paper", "cancel" and "declare" all open
 * `ReasonDialog`, which receives the kind as its action.
 */
export type OpenNoteDialog =
  | { kind: "edit"; showMissing: boolean }
  | { kind: "invite"; role: ConsignmentPartyRole }
  | { kind: "sign" | "share" | "versions" | "paper" | "cancel" | "declare" };

/**
 * `userName` is the suggested name when signing, and it names the declarer where the member made
 * the delivery declaration.
 */
export type NoteMember = { organizationId: string; userId: string; roles: Roles; userName: string };

type NoteViewProps = {
  note: Consignment;
  /** The note in whose place this one has come. */
  replaced: Consignment | undefined;
  order: Order;
  /** Which part of the route it covers, where there are several. */
  carriage: string | undefined;
  member: NoteMember;
  client: ConsignmentClient;
  /**
   * Reloads the `note` that the parent holds. The detail query is separate and is reloaded here.
   */
  refresh: () => Promise<unknown>;
  artifactUrls: ReadonlyMap<string, string>;
  dialog: OpenNoteDialog | undefined;
  onDialog: (dialog: OpenNoteDialog | undefined) => void;
};

/**
 * A full record over the stages, so a newly added stage does not compile until it has been given a
 * tone.
 */
const TONES: Record<ConsignmentStage, "outline" | "secondary" | "info" | "success" | "warning" | "destructive"> = {
  draft: "outline",
  sender: "warning",
  pickup: "info",
  transit: "info",
  paper: "secondary",
  refused: "destructive",
  delivered: "success",
  deliveredWithoutConsignee: "success",
  cancelled: "outline",
  replaced: "outline",
};

/**
 * Partial on purpose: "issue", "sendToSender", "sendToConsignee" and "pdf" have no entry, because
 * `run` starts a request for them or first has to decide.
 */
const DIALOGS: Partial<Record<NoteAction, OpenNoteDialog>> = {
  signAsSender: { kind: "sign" },
  edit: { kind: "edit", showMissing: false },
  shareCopy: { kind: "share" },
  versions: { kind: "versions" },
  switchToPaper: { kind: "paper" },
  declare: { kind: "declare" },
  cancelNote: { kind: "cancel" },
};

/** Beside the next step, these stand as buttons; the others wait in a menu. */
const STEPS: readonly NoteAction[] = ["issue", "sendToSender", "sendToConsignee", "pdf"];

/** One consignment note of an order: where it stands, who has signed, and what comes next. */
export function NoteView({
  note,
  replaced,
  order,
  carriage,
  member,
  client,
  refresh,
  artifactUrls,
  ...open
}: NoteViewProps) {
  const { dialog, onDialog } = open;
  const { organizationId, userId, roles } = member;
  const t = useTranslations("consignments");
  const revision = note.currentRevision;
  const contents = revision?.contents;
  const number = consignmentDocumentNumber(note);
  // Stage and actions follow the `note` prop, not the copy in the detail query, of which only the
  // current revision is used. Without a refresh by the parent, badge and buttons would therefore
  // keep their old state after a change.
  const stage = stageOfNote(note);
  // Needs both: the note belongs to the member's organization, and the member's roles give access
  // to the fleet control center.
  const isCarrier = note.organizationId === organizationId && canAccessFleetControlCenter(roles);
  // Who sees a note without carrying the goods has sent them. A carrier can sign for what it was told by phone.
  const isPartner = carrierEngagementViewerRole(order, organizationId) === "carrier";
  // A member can be carrier and sender at once. If organization A owns the note and the order, its
  // carrier staff get both flags; if the order belongs to B, they are carrier only. For a note of
  // another organization, the viewer is the sender unless the order lists them as a carrier.
  const isSender =
    note.organizationId === organizationId ? isCarrier && order.organizationId === organizationId : !isPartner;
  const actions = noteActions(note, { isCarrier, isSender });
  const detail = useQuery({
    ...consignmentQueries(client, organizationId, userId).detail(note.id),
    // Papers take a moment.
    refetchInterval: ({ state: { data } }) => {
      // Polling runs every 3 seconds while the PDF or an attachment is unfinished. The PDF counts
      // only if it is among the actions. With one attachment not yet `FINAL` the interval is 3000;
      // once all are, it becomes `SIGNATURE_CHECK_MS` as long as a signature is awaited, and after
      // that false, which stops the polling. Before the first data arrives, only the signature
      // check applies.
      const shown = data?.consignment?.currentRevision;
      const isNoteReady = !shown || !actions.includes("pdf") || isDownloadable(shown);
      const isReady = isNoteReady && data?.attachments.every(({ archiveState }) => archiveState === FINAL);
      if (data && !isReady) return 3000;
      return awaitsSignature(note) && SIGNATURE_CHECK_MS;
    },
  });
  // The polled revision comes first, as it is the one that learns when the PDF is ready; the prop
  // bridges the time until the query has loaded.
  const current = detail.data?.consignment?.currentRevision ?? revision;
  // Grouped again only when the revision or the map is a different object, so `artifactUrls`
  // should keep its identity between renders.
  const photos = useMemo(() => current && groupConsignmentPhotos(current, artifactUrls), [current, artifactUrls]);
  // Settles after both reloads, so callers can wait for it before they close a dialog.
  const changed = () => Promise.all([refresh(), detail.refetch()]);
  // Who was overtaken by somebody else's change goes on with the note as it is now.
  const onFailed = (error: unknown) => classifyConsignmentError(error) === "changed" && changed();
  const download = useNoteDownload(client, note);
  // Sends the version the member was looking at. If the failure is classified as "changed",
  // `onFailed` reloads the note. When no answer comes, a note that is no longer a draft counts as
  // issued.
  const issue = useChange({
    send: async (draft: { consignmentId: string; expectedVersion: bigint }, requestId): Promise<unknown> =>
      client.issueConsignment({ ...draft, requestId }),
    ifUnanswered: noteShowing(client, ({ state }) => state !== ConsignmentStatus.DRAFT),
    onSuccess: changed,
    onError: onFailed,
  });
  // Lives here and not in the dialog, because the resend control among the signatures starts it
  // and shows its progress as well.
  const invite = useChange({
    send: (role: ConsignmentPartyRole, requestId) =>
      client.createConsignmentInvite({ consignmentId: note.id, role, requestId }),
    // The link itself is in the answer, and one message goes out for one request id.
    ifUnanswered: "again",
    onSuccess: changed,
  });

  // Opens the dialog before the request goes out, so the wait and a failure are shown there.
  const sendLink = (role: ConsignmentPartyRole) => {
    onDialog({ kind: "invite", role });
    invite.mutate(role);
  };
  // Actions with a fixed dialog are settled first, then the links and the PDF. Whatever remains is
  // treated as "issue", so a new action needs an entry in `DIALOGS` or a branch of its own, or it
  // would issue the note. Issuing first checks the contents: with fields missing, the editor opens
  // and points them out, and no request is sent.
  const run = (action: NoteAction) => {
    const wanted = DIALOGS[action];
    if (wanted) onDialog(wanted);
    else if (action === "sendToSender") sendLink(ConsignmentPartyRole.SENDER);
    else if (action === "sendToConsignee") sendLink(ConsignmentPartyRole.CONSIGNEE);
    else if (action === "pdf") download.mutate({ revisionId: revision?.id ?? "", format: DocumentFormat.PDF });
    else if (contents && findMissingConsignmentFields(contents).length > 0)
      onDialog({ kind: "edit", showMissing: true });
    else issue.mutate({ consignmentId: note.id, expectedVersion: note.version });
  };
  const labelOf = (action: NoteAction) => (action === "declare" ? t("declare.action") : t(action));
  // Where an order has several parts, the accessible name includes the part, so that equal buttons
  // on neighbouring cards can be told apart. The visible label stays short.
  const nameOf = (action: NoteAction) =>
    carriage ? t("actionFor", { action: labelOf(action), carriage }) : labelOf(action);
  // Only these two actions show progress on their button; the others open a dialog.
  const isRunning = (action: NoteAction) =>
    (action === "issue" && issue.isPending) || (action === "pdf" && download.isPending);
  const isPdfReady = current !== undefined && isDownloadable(current);
  // A carrier signs for its customer only when it has to.
  const shown = actions.filter(
    (action) =>
      STEPS.includes(action) || (action === "edit" && stage === "draft") || (action === "signAsSender" && !isCarrier),
  );
  // The exact complement of `shown`, so every permitted action appears once, as a button or in the
  // menu. For a carrier's draft with "issue", "edit" and "cancelNote", the first two are buttons
  // and the last waits in the menu. "signAsSender" is also in the menu for a carrier, but a button
  // for a sender who is not one.
  const others = actions.filter((action) => !shown.includes(action));
  // `refreshAndClose` calls this in `finally`, so a failed reload does not leave the dialog open.
  const close = () => onDialog(undefined);
  // The dialog stays until the new note is there, so that nobody goes on with the old one.
  const refreshAndClose = () => changed().finally(close);
  // Read-only grants are copies for reading and do not count as an invitation to sign. Undefined
  // until the detail query has loaded.
  const invitedConsignee = detail.data?.accessGrants.some(
    ({ role, readOnly }) => role === ConsignmentPartyRole.CONSIGNEE && !readOnly,
  );
  // Nobody inspects goods that are not on the road.
  const visits = detail.data?.inspections ?? [];
  // Undefined hides the section. In transit an empty list is passed on, so that the card says
  // there were no inspections; at other stages the section needs at least one.
  const inspections = visits.length > 0 || stage === "transit" ? visits : undefined;
  const isElectronic = note.mode === ConsignmentFormat.ELECTRONIC;

  // The first button is emphasized unless it is the PDF. The PDF button stays disabled until the
  // file can be downloaded, and meanwhile reads as being prepared; if the detail query has failed,
  // spinner and wording go, since nothing shows that work is under way. Signatures appear for
  // electronic notes only, and neither they nor the wallet buttons are shown for a draft,
  // cancelled or replaced note.
  return (
    <article aria-label={`${t(consignmentTitleKey(contents))} ${number}`} className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <div className="me-auto min-w-0">
          <p className="font-semibold">{number}</p>
          <p className="text-trovela-grey text-xs">{joinFacts([t(consignmentTitleKey(contents)), carriage])}</p>
        </div>
        <Badge variant={TONES[stage]}>{t(`status.${stage}`)}</Badge>
      </div>
      {note.closureReason && <p className="whitespace-pre-line break-words text-trovela-grey">{note.closureReason}</p>}
      {replaced && (
        <p className="text-trovela-grey">{t("replaces", { number: consignmentDocumentNumber(replaced) })}</p>
      )}
      {isElectronic && stage !== "draft" && stage !== "cancelled" && stage !== "replaced" && (
        <PartySignatures
          signatures={(revision?.acceptances ?? []).map(signatureOfAcceptance)}
          goods={contents?.goods ?? []}
          consigneeByLink={invitedConsignee && stage !== "deliveredWithoutConsignee"}
          onResendLink={actions.includes("sendToConsignee") ? () => run("sendToConsignee") : undefined}
          resending={invite.isPending}
        />
      )}
      <DeliveryDeclaration note={note} member={member} />
      {current && photos && stage !== "draft" && (
        <HandoverEvidence revision={current} photos={photos} inspections={inspections} />
      )}
      <div className="flex flex-wrap items-center gap-2 empty:hidden">
        {shown.map((action, index) => (
          <Button
            key={action}
            variant={index === 0 && action !== "pdf" ? "default" : "outline"}
            size="chat"
            aria-label={carriage && nameOf(action)}
            disabled={isRunning(action) || (action === "pdf" && !isPdfReady)}
            onClick={() => run(action)}
          >
            {(isRunning(action) || (action === "pdf" && !isPdfReady && !detail.isError)) && (
              <Spinner className="size-4" />
            )}
            {action === "pdf" && !isPdfReady && !detail.isError ? t("pdfPreparing") : labelOf(action)}
          </Button>
        ))}
        {others.length > 0 && (
          <DropdownMenu>
            <DropdownMenuTrigger
              render={
                <Button variant="outline" size="chat" aria-label={carriage ? `${t("more")}: ${carriage}` : t("more")}>
                  <Ellipsis aria-hidden="true" />
                </Button>
              }
            />
            <DropdownMenuContent align="end">
              {others.map((action) => (
                <DropdownMenuItem key={action} onClick={() => run(action)}>
                  {labelOf(action)}
                </DropdownMenuItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </div>
      {stage !== "draft" && stage !== "cancelled" && stage !== "replaced" && (
        <ConsignmentWalletButtons
          label={number}
          loadAccess={() => client.createConsignmentWalletAccess({ consignmentId: note.id })}
        />
      )}
      <NoteDocuments
        client={client}
        note={note}
        attachments={detail.data?.attachments ?? []}
        canEdit={isCarrier}
        onChanged={changed}
        onFailed={onFailed}
      />
      <ConsignmentFailure error={issue.error ?? download.error ?? detail.error} />
      {dialog?.kind === "edit" && (
        <EditNoteDialog
          client={client}
          note={note}
          order={order}
          showMissing={dialog.showMissing}
          onClose={close}
          onSaved={refreshAndClose}
          onFailed={onFailed}
        />
      )}
      {dialog?.kind === "sign" && (
        <ConsignmentSignDialog
          client={client}
          note={note}
          defaultName={member.userName}
          onClose={close}
          onSigned={refreshAndClose}
        />
      )}
      {dialog?.kind === "invite" && (
        <InviteDialog
          role={dialog.role}
          invite={invite.data}
          error={invite.error}
          onRetry={() => invite.mutate(dialog.role)}
          onClose={close}
        />
      )}
      {dialog?.kind === "share" && (
        <ShareCopyDialog
          client={client}
          note={note}
          grants={detail.data?.accessGrants ?? []}
          mayRevoke={isCarrier}
          onClose={close}
          onChanged={changed}
        />
      )}
      {dialog?.kind === "versions" && (
        <VersionsDialog client={client} note={note} revisions={detail.data?.revisions ?? []} onClose={close} />
      )}
      {(dialog?.kind === "paper" || dialog?.kind === "cancel" || dialog?.kind === "declare") && (
        <ReasonDialog
          client={client}
          note={note}
          action={dialog.kind}
          onClose={close}
          onDone={refreshAndClose}
          onFailed={onFailed}
        />
      )}
    </article>
  );
}

/** What the carrier has declared of a delivery for which nobody signed. */
function DeliveryDeclaration({ note, member }: Pick<NoteViewProps, "note" | "member">) {
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  const declaration = note.deliveryDeclaration;
  if (!declaration) return null;
  // The declaration has a `note` field too, its free text. It is read as `declaration.note` below,
  // so that it does not clash with the `note` prop.
  const { reason, declaredByUserId, declaredAt, proofPhotoCount: count } = declaration;
  const carrier = note.currentRevision?.contents?.carrier?.legalName;
  // Members see their own name on a declaration they made; anyone else sees the carrier's legal
  // name, or the general word for carrier if there is none. Using `||` passes over empty names as
  // well.
  const name = (declaredByUserId === member.userId && member.userName) || carrier || t("carrier");
  // The wording for goods left at the door names nobody; `name` is used for every other reason.
  const what =
    reason === ConsignmentNoConsigneeReason.LEFT_AT_DOOR
      ? t("declaration.leftAtDoor")
      : t("declaration.declared", { name });
  return (
    <div>
      <p>{joinFacts([what, time(declaredAt), count > 0 && t("photoCount", { count })])}</p>
      {declaration.note && <p className="whitespace-pre-line break-words text-trovela-grey">{declaration.note}</p>}
    </div>
  );
}
