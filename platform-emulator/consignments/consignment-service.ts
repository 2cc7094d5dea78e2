/*
 * Answers account holders' calls on consignment notes, from the draft through issue and signing to
 * closure. Methods that take a note id begin with `read`, which also looks up the note's order for
 * the caller, or with `write`, which adds the checks needed for changing the note. Saving,
 * issuing, replacing and closing run through `changeNote` with the version the caller expects, and
 * `answer` turns the result into the reply. Details of an upload wait in `store.values` between
 * the two attachment calls, and the visits shown there come from the inspection links.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { consignmentRouteKind, findMissingConsignmentFields } from "#sdk/consignments";
import {
  type Consignment,
  type ConsignmentAttachment,
  ConsignmentAttachmentKind,
  ConsignmentAttachmentSchema,
  ConsignmentFormat,
  ConsignmentNoConsigneeReason,
  ConsignmentPartyRole,
  ConsignmentSchema,
  type ConsignmentService,
  ConsignmentSignatureMethod,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentFormat, DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { consignmentPreferenceMethods } from "../documents/consignment-preference";
import { isBookedBy, isDriver, isOwnOrder } from "../orders/order-access";
import { findOrder } from "../orders/order-changes";
import { callerOf, hasPermission } from "../rpc/caller-context";
import { forbidden, invalid, notFound, refusal } from "../rpc/refusal";
import { createLink, grantOf, linksOf, maskPhone, partyPhone } from "./note-links";
import { handOutEvidence, handOutNote } from "./note-paper";
import {
  addRevision,
  carrierOf,
  changeNote,
  createNote,
  declareDelivered,
  noteNow,
  openCarriages,
  revisionNow,
  signNote,
} from "./notes";

/**
 * 25 × 1024 × 1024 bytes, as a bigint because `byteSize` is one. A file of exactly this size is
 * still accepted.
 */
const MAX_ATTACHMENT_BYTES = 26_214_400n;
const { DRAFT, ISSUED, AWAITING_SENDER, CANCELLED, REPLACED_BY_PAPER } = ConsignmentStatus;
const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;
/**
 * The states in which a note can still be changed; `write` turns away the others.
 */
const OPEN = [DRAFT, ISSUED, AWAITING_SENDER];

const notPossible = (message: string) => refusal(Code.FailedPrecondition, "NOT_POSSIBLE", message);

/** Consignment notes, for those who carry the goods and those who have ordered it. */
export function consignmentMethods(backend: Backend): ServiceImpl<typeof ConsignmentService> {
  const { store, clock, storage, deliver } = backend;

  // Asks who carries the order, while `isWriter` asks who wrote the note; with a partner driving
  // these can be two organizations. Preparing a new note depends on this check, changing an
  // existing one on `isWriter`.
  const isCarrier = (caller: Caller, order: Order) =>
    carrierOf(order) === caller.organizationId && hasPermission(caller, "fleetControl");
  /** Whoever has written a note goes on with it, also when a partner drives. */
  const isWriter = (caller: Caller, note: Consignment) =>
    note.organizationId === caller.organizationId && hasPermission(caller, "fleetControl");

  // The order is looked up with the caller even for methods that don't use it. Keep that call:
  // without it, knowing a note's id would be enough to read it.
  function read(context: HandlerContext, id: string): { note: Consignment; order: Order; caller: Caller } {
    const caller = callerOf(context);
    const note = store.consignments.get(id);
    if (!note) throw notFound("consignment note");
    const order = findOrder(backend, caller, note.orderId);
    return { note, order, caller };
  }

  // Checks the writer before the state, so someone who may not change the note isn't told that it
  // is closed.
  function write(context: HandlerContext, id: string) {
    const found = read(context, id);
    if (!isWriter(found.caller, found.note)) throw forbidden();
    if (!OPEN.includes(found.note.state)) throw notPossible("the consignment note is closed");
    return found;
  }

  const answer = (note: Consignment) => ({ consignment: noteNow(backend, note) });
  // Searches within the given note, so a revision id that belongs to another note is not found.
  const revisionOf = (note: Consignment, revisionId: string) => {
    const revision = store.consignmentRevisions.list(note.id).find(({ id }) => id === revisionId);
    if (!revision) throw notFound("version");
    return revision;
  };

  return {
    ...consignmentPreferenceMethods(backend),

    listConsignments: ({ orderId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      const notes = store.consignments.list(order.id);
      // For anyone but the carrier the list stays empty, which makes `offerPreparation` false and
      // leaves no offers.
      const open = isCarrier(caller, order) ? openCarriages(backend, order) : [];
      // A draft is shown to its writer alone; the others see a note from its issue on.
      const visible = notes.filter((note) => note.state !== DRAFT || isWriter(caller, note));
      // A direct order with an open carriage and no note yet gets `offerPreparation` true but no
      // `carriageOffers`; `prepareConsignment` can then be called without waypoints.
      return {
        consignments: visible.map((note) => noteNow(backend, note)),
        offerPreparation: open.length > 0,
        // The one carriage of a direct order is its whole route; it is named once there was a note for it.
        carriageOffers:
          order.stops.length === 0 && notes.length === 0
            ? []
            : open.map(({ from, to }) => ({
                pickupWaypointId: order.routeWaypoints[from]?.waypointId,
                deliveryWaypointId: order.routeWaypoints[to]?.waypointId,
                pickupWaypointIndex: from,
                deliveryWaypointIndex: to,
              })),
      };
    },

    getConsignment: ({ consignmentId }, context) => {
      const { note, caller } = read(context, consignmentId);
      const revisions = store.consignmentRevisions.list(note.id);
      // Stored by `getConsignmentInspection`, newest first. A note that nobody has inspected has
      // no entry and gives an empty list.
      const visits = (store.values.get(`consignment-visits/${note.id}`) ?? []) as { at: string; number: number }[];
      // Access grants go to the writer alone and leave out inspection links; revisions,
      // attachments and visits go to whoever can read the note.
      return {
        ...answer(note),
        revisions: revisions.map((revision) => revisionNow(backend, revision, note.state === DRAFT)),
        attachments: store.consignmentAttachments.list(note.id),
        accessGrants: isWriter(caller, note)
          ? linksOf(backend, note.id).flatMap((link) => (link.purpose === "inspect" ? [] : [grantOf(link)]))
          : [],
        inspections: visits.map(({ at, number }) => {
          return { viewedAt: timestampFromDate(new Date(at)), revisionNumber: number };
        }),
      };
    },

    prepareConsignment: ({ orderId, pickupWaypointId, deliveryWaypointId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      if (!isCarrier(caller, order)) throw forbidden();
      // Without a pickup id the first open carriage is taken; with one, both ends have to match.
      // If A to B and B to C are open, asking for B and C picks the second. A carriage that
      // already has its note isn't open, so asking for it is refused.
      const carriage = openCarriages(backend, order).find(
        ({ from, to }) =>
          !pickupWaypointId ||
          (order.routeWaypoints[from]?.waypointId === pickupWaypointId &&
            order.routeWaypoints[to]?.waypointId === deliveryWaypointId),
      );
      if (!carriage) throw notPossible("this carriage has its consignment note");
      // The preference is stored per organization, and 0 is passed on when there is none.
      const preference = Number(store.values.get(`consignment-preference/${caller.organizationId}`) ?? 0);
      return answer(createNote(backend, order, carriage, preference));
    },

    saveConsignment: (request, context) => {
      const { note } = write(context, request.consignmentId);
      const { contents, expectedVersion, mode, amendmentReason } = request;
      if (!contents) throw invalid("the contents are missing");
      // A draft can be saved without a reason; once issued, each change needs one.
      if (note.state !== DRAFT && !amendmentReason.trim()) throw invalid("say why the note changes");
      // Worked out from the countries of takeover and delivery on each save, so a profile sent by
      // the caller is overwritten. A place that isn't filled in counts as an empty country code.
      contents.profile = consignmentRouteKind(
        contents.takeover?.countryCode ?? "",
        contents.delivery?.countryCode ?? "",
      );
      // A draft may be saved with gaps, since `issueConsignment` makes the same check before it
      // leaves that state. After that the note has to stay complete.
      if (note.state !== DRAFT && findMissingConsignmentFields(contents).length > 0)
        throw invalid("fields are missing");
      const saved = changeNote(backend, note, expectedVersion, (draft) => {
        // A mode that wasn't set arrives as 0 and keeps the present one.
        draft.mode = mode || draft.mode;
        addRevision(backend, draft, contents, amendmentReason);
        // A new version has to be signed anew.
        if (draft.state !== DRAFT && draft.mode === ConsignmentFormat.ELECTRONIC) draft.state = AWAITING_SENDER;
      });
      return answer(saved);
    },

    issueConsignment: ({ consignmentId, expectedVersion }, context) => {
      const { note } = write(context, consignmentId);
      const contents = note.currentRevision?.contents;
      // Issuing works just once: a note that has left the draft state is refused here although
      // `write` lets it through.
      if (note.state !== DRAFT || !contents) throw notPossible("the consignment note is issued");
      if (findMissingConsignmentFields(contents).length > 0) throw invalid("fields are missing");
      const issued = changeNote(backend, note, expectedVersion, (draft) => {
        // A paper note counts as issued at once, while an electronic one waits for the sender's
        // signature first.
        draft.state = draft.mode === ConsignmentFormat.PAPER ? ISSUED : AWAITING_SENDER;
        // The draft's revision is kept and takes the moment of issue as its creation time.
        if (draft.currentRevision) draft.currentRevision.createdAt = timestampFromDate(clock.now());
      });
      return answer(issued);
    },

    createConsignmentInvite: ({ consignmentId, role }, context) => {
      const { note } = write(context, consignmentId);
      // There is nothing to sign by link on a draft or a paper note.
      if (note.state === DRAFT || note.mode !== ConsignmentFormat.ELECTRONIC)
        throw notPossible("nobody signs this yet");
      // The carrier gets no invitation and signs with an account through
      // `acceptConsignmentAsParticipant`.
      if (role !== SENDER && role !== CONSIGNEE) throw invalid("invite the sender or the consignee");
      // The number is looked up for the party and isn't part of the request, so the link goes to
      // the contact on record.
      const phone = partyPhone(backend, note, role);
      // Whoever signs confirms this number first.
      if (!phone) throw refusal(Code.FailedPrecondition, "PHONE_MISSING", "the stop has no phone number");
      const { link, url } = createLink(backend, note, { purpose: "sign", role, phone });
      deliver({ to: phone, kind: "phone", subject: note.documentNumber, text: url });
      return { inviteId: link.inviteId, url, maskedPhone: maskPhone(phone), smsSent: true };
    },

    createConsignmentReadAccess: ({ consignmentId, phone }, context) => {
      const { note } = read(context, consignmentId);
      // Spaces are dropped for the check and again for the link: "+49 30 123456" becomes
      // "+4930123456", a plus sign and ten digits, which lies within the 6 to 15 allowed.
      if (!/^\+\d{6,15}$/.test(phone.replace(/\s/g, ""))) throw invalid("the phone number is not complete");
      const { link, url } = createLink(backend, note, { purpose: "read", phone: phone.replace(/\s/g, "") });
      return { inviteId: link.inviteId, url };
    },

    revokeConsignmentInvite: ({ consignmentId, inviteId }, context) => {
      // Uses `read` and its own writer check instead of `write`, so that links of a closed note
      // can still be withdrawn.
      const { note, caller } = read(context, consignmentId);
      if (!isWriter(caller, note)) throw forbidden();
      const link = linksOf(backend, note.id).find((other) => other.inviteId === inviteId);
      if (!link) throw notFound("link");
      // The link is marked and not removed, so that `openLink` can tell its holder that it was
      // withdrawn.
      link.revoked = true;
      return {};
    },

    downloadConsignment: async ({ consignmentId, revisionId, format }, context) => {
      const { note } = read(context, consignmentId);
      const revision = revisionOf(note, revisionId);
      // This check comes before the format is looked at, so the JSON evidence also waits until the
      // PDF is final.
      if (revisionNow(backend, revision, note.state === DRAFT).archiveState !== DocumentRenderStatus.FINAL) {
        throw notPossible("the PDF is being written");
      }
      if (format === DocumentFormat.JSON) return { url: handOutEvidence(backend, note, revision) };
      return { url: await handOutNote(backend, note, revision) };
    },

    prepareConsignmentAttachment: (request, context) => {
      // Called for its checks alone; the note itself isn't needed until the upload is completed.
      write(context, request.consignmentId);
      const { fileName, byteSize, sha256, kind } = request;
      // The ending may be in upper or lower case, and an empty file is refused as well as one that
      // is too large.
      if (!fileName.toLowerCase().endsWith(".pdf") || byteSize <= 0n || byteSize > MAX_ATTACHMENT_BYTES) {
        throw invalid("only PDF files of at most 25 MB");
      }
      const file = { fileName, contentType: "application/pdf", sizeBytes: byteSize, checksumSha256: sha256 };
      const { uploadId, uploadUrl, headers } = storage.prepareUpload(file);
      // The second call brings just the note and upload ids, so the name and kind are kept here
      // for it.
      store.values.set(`consignment-upload/${uploadId}`, { fileName, kind });
      return { uploadId, uploadUrl, uploadHeaders: headers };
    },

    completeConsignmentAttachment: ({ consignmentId, uploadId }, context) => {
      const { note } = write(context, consignmentId);
      const upload = store.values.get(`consignment-upload/${uploadId}`) as
        | { fileName: string; kind: number }
        | undefined;
      // Needs both the details stored when the upload was prepared and a file that the storage can
      // hand out, so completing before the file is there fails.
      if (!upload || !storage.download(uploadId)) throw notFound("upload");
      const attachment: ConsignmentAttachment = create(ConsignmentAttachmentSchema, {
        kind: upload.kind || ConsignmentAttachmentKind.ACCOMPANYING_DOCUMENT,
        file: { id: uploadId, fileName: upload.fileName },
        archiveState: DocumentRenderStatus.FINAL,
      });
      // The upload id becomes the attachment id, which lets the download methods ask the storage
      // with it. They also compare the owner given here with the note.
      store.consignmentAttachments.put(uploadId, attachment, note.id);
      return { attachment };
    },

    downloadConsignmentAttachment: ({ consignmentId, attachmentId }, context) => {
      const { note } = read(context, consignmentId);
      const isThere = store.consignmentAttachments.ownerOf(attachmentId) === note.id;
      const file = isThere ? storage.download(attachmentId) : undefined;
      if (!file) throw notFound("document");
      return { url: file.url };
    },

    replaceConsignmentWithPaper: ({ consignmentId, expectedVersion, reason }, context) => {
      const { note } = write(context, consignmentId);
      const contents = note.currentRevision?.contents;
      if (!reason.trim() || !contents) throw invalid("say why");
      if (note.mode === ConsignmentFormat.PAPER) throw notPossible("it is on paper already");
      // Copied before the change, so that the paper note doesn't take over the closed state or the
      // closure reason.
      const paper = clone(ConsignmentSchema, note);
      // Runs before the paper note is stored: if it throws, no second note is left behind.
      const replaced = changeNote(backend, note, expectedVersion, (draft) => {
        draft.state = REPLACED_BY_PAPER;
        draft.closureReason = reason;
        // One new id goes to both notes, so the replaced one points to its successor.
        draft.replacementConsignmentId = paper.id = randomUUID();
      });
      const { documentNumber } = note;
      // The paper note counts its versions from 1 again, and its number shows where it comes from:
      // 1042 becomes 1042-P.
      Object.assign(paper, { mode: ConsignmentFormat.PAPER, version: 1n, documentNumber: `${documentNumber}-P` });
      // Nobody signs it here any more; its signed scan comes back.
      if (paper.state !== DRAFT) paper.state = ISSUED;
      // Cleared so that the paper note doesn't keep the old revision with its signatures; the next
      // call gives it one of its own with the same contents.
      paper.currentRevision = undefined;
      addRevision(backend, paper, contents, "");
      // Stored under the same order, so `listConsignments` shows it beside the note it replaces.
      store.consignments.put(paper.id, paper, paper.orderId);
      return answer(replaced);
    },

    closeConsignment: ({ consignmentId, expectedVersion, reason }, context) => {
      const { note } = write(context, consignmentId);
      if (!reason.trim()) throw invalid("say why");
      // Any open state can be closed this way, a draft included.
      const closed = changeNote(backend, note, expectedVersion, (draft) => {
        draft.state = CANCELLED;
        draft.closureReason = reason;
      });
      return answer(closed);
    },

    declareConsignmentDelivered: ({ consignmentId, expectedVersion, note: remark }, context) => {
      const { note, caller } = write(context, consignmentId);
      // `write` lets drafts through, so they are turned away here.
      if (note.state === DRAFT) throw notPossible("the consignment note is not issued");
      const reason = ConsignmentNoConsigneeReason.CARRIER_DECLARED;
      const declaration = { reason, declaredByUserId: caller.userId, note: remark };
      return answer(declareDelivered(backend, note, expectedVersion, declaration));
    },

    acceptConsignmentAsParticipant: (request, context) => {
      // Uses `read` because drivers and those who ordered the transport sign here too, and they
      // needn't belong to the organization that wrote the note.
      const { note, order, caller } = read(context, request.consignmentId);
      const { revisionId, revisionSha256, role, decision, signerName, authorizedToRepresentParty } = request;
      const current = note.currentRevision;
      // The same rule as in `acceptConsignment`: whoever signs has to name the current revision by
      // id and hash, or a change in between would be signed unseen.
      if (current?.id !== revisionId || current.sha256 !== revisionSha256) {
        throw refusal(Code.Aborted, "REVISION_CHANGED", "the consignment note has changed");
      }
      if (!signerName.trim() || !authorizedToRepresentParty) throw invalid("the signer is missing");
      const mayCarry = isWriter(caller, note) || isCarrier(caller, order) || isDriver(order, caller);
      // Who ordered the transport sends the goods; for a fleet's own customers its dispatcher signs.
      const maySend = isOwnOrder(order, caller) || isBookedBy(order, caller);
      // The consignee is turned away here and signs through an invitation. The carrier's role
      // needs `mayCarry`, and any other role needs `maySend`.
      if (role === CONSIGNEE || (role === CARRIER ? !mayCarry : !maySend)) throw forbidden();
      signNote(backend, note, { role, decision, signerName, method: ConsignmentSignatureMethod.ACCOUNT });
      return {};
    },

    createConsignmentWalletAccess: ({ consignmentId }, context) => {
      const { note } = read(context, consignmentId);
      if (note.state === DRAFT) throw notPossible("the consignment note is not issued");
      // Whoever can read an issued note may create this link. It is returned to the caller and not
      // sent to a phone, and its holder opens the note without a code.
      const { link, url } = createLink(backend, note, { purpose: "inspect" });
      return { token: link.token, inspectionUrl: url, expiresAt: timestampFromDate(new Date(link.expiresAt)) };
    },
  };
}
