/*
 * Answers calls from people who are known by a link rather than by an account. An invitation token
 * starts a phone check, a correct code is traded for a review token, and reading, signing and
 * downloading then take that review token. Inspection links skip the phone and use their own token
 * directly. Challenges, review tokens, waiting times and visits are kept in `store.values`. Each
 * review goes back through `openLink`, so a link that is withdrawn or expires also ends the
 * reviews begun with it.
 */
import { randomInt, randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import {
  type Consignment,
  ConsignmentInspectionSchema,
  type ConsignmentLinkService,
  ConsignmentSignatureDecision,
  ConsignmentSignatureMethod,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import type { Backend } from "../backend";
import { verifyDeliveryDocument } from "../documents/document-archive";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { createLink, findLink, maskPhone, type NoteLink, verificationKey } from "./note-links";
import { handOutNote } from "./note-paper";
import { noteNow, revisionNow, signNote } from "./notes";

/**
 * The wait between two codes for the same link, 30 seconds.
 */
const RESEND_MS = 30_000;
/**
 * 10 × 60,000 ms, so a code is good for ten minutes after it was made.
 */
const CODE_MS = 10 * 60_000;
const MAX_TRIES = 5;

/**
 * A code that was sent, stored under its challenge id. It remembers the link's token, which the
 * review token will point to, and `expiresAt` is in milliseconds of the platform's clock.
 */
type Challenge = { token: string; code: string; tries: number; expiresAt: number };

/** Consignment notes, for whoever holds a link. */
export function consignmentLinkMethods(backend: Backend): ServiceImpl<typeof ConsignmentLinkService> {
  const { store, clock, storage, deliver } = backend;
  const now = () => clock.now().getTime();

  // Turns a token into its link and note or throws. An unknown token and a link whose note is gone
  // give the same error. Withdrawal is checked before expiry, so a link that is both is reported
  // as withdrawn.
  function openLink(token: string): { link: NoteLink; note: Consignment } {
    const link = findLink(backend, token);
    const note = store.consignments.get(link?.consignmentId ?? "");
    if (!link || !note) throw notFound("link");
    const isInspection = link.purpose === "inspect";
    if (link.revoked) {
      throw refusal(
        Code.PermissionDenied,
        isInspection ? "INSPECTION_REVOKED" : "INVITATION_REVOKED",
        "link withdrawn",
      );
    }
    // The moment of expiry itself already counts as expired.
    if (Date.parse(link.expiresAt) <= now()) {
      throw refusal(Code.Unauthenticated, isInspection ? "INSPECTION_EXPIRED" : "INVITATION_EXPIRED", "link expired");
    }
    return { link, note };
  }

  // Other kinds of link are answered as if they didn't exist, so an invitation can't be used to
  // get round the phone check.
  function inspected(token: string) {
    const opened = openLink(token);
    if (opened.link.purpose !== "inspect") throw notFound("link");
    return opened;
  }

  // The stored value is the link's token and not the note, so each call reads the note afresh and
  // checks the link again.
  function reviewed(reviewToken: string) {
    const token = store.values.get(`consignment-review/${reviewToken}`);
    if (typeof token !== "string") throw refusal(Code.Unauthenticated, "REVIEW_EXPIRED", "confirm your phone again");
    return openLink(token);
  }

  /** A copy stays what its reader received, whatever has changed since. */
  const shownRevision = (link: NoteLink, note: Consignment) => {
    // Links for signing follow the current revision. A read link falls back to it when its own
    // revision isn't in the store.
    const revision = link.purpose === "read" ? store.consignmentRevisions.get(link.revisionId) : undefined;
    return revision ?? note.currentRevision;
  };

  return {
    getConsignmentInvitation: ({ token }) => {
      const { link, note } = openLink(token);
      // Inspection links are made without a role or a phone, so there is no invitation to
      // describe.
      if (link.purpose === "inspect") throw notFound("link");
      return {
        role: link.role,
        maskedPhone: maskPhone(link.phone),
        expiresAt: timestampFromDate(new Date(link.expiresAt)),
        locale: note.currentRevision?.contents?.locale,
        readOnly: link.purpose === "read",
        partyCopy: link.partyCopy,
      };
    },

    startConsignmentVerification: ({ token }) => {
      const { link } = openLink(token);
      const waitKey = `consignment-code-sent/${token}`;
      // A link that has had no code yet counts as sent at 0. After a code at 100,000 ms the next
      // one is refused until 130,000, when the sum is no longer greater than now.
      if (Number(store.values.get(waitKey) ?? 0) + RESEND_MS > now()) {
        throw refusal(Code.ResourceExhausted, "TOO_MANY_ATTEMPTS", "a code has just been sent");
      }
      // Stored under the link's token and not the challenge id, so starting a new challenge
      // doesn't get round the wait.
      store.values.set(waitKey, now());
      const challengeId = randomUUID();
      // Padding keeps leading zeros: a draw of 4217 is sent as 004217. It stays a string because
      // `verifyConsignmentPhone` compares strings.
      const code = String(randomInt(1_000_000)).padStart(6, "0");
      const challenge: Challenge = { token, code, tries: 0, expiresAt: now() + CODE_MS };
      store.values.set(`consignment-challenge/${challengeId}`, challenge);
      deliver({ to: link.phone, kind: "phone", subject: "Trovela", text: `${code} ist Ihr Code für den Frachtbrief.` });
      return { challengeId, resendAt: timestampFromDate(new Date(now() + RESEND_MS)) };
    },

    verifyConsignmentPhone: ({ challengeId, code }) => {
      const challenge = store.values.get(`consignment-challenge/${challengeId}`) as Challenge | undefined;
      if (!challenge || challenge.expiresAt <= now()) {
        throw refusal(Code.Unauthenticated, "CHALLENGE_EXPIRED", "the code has run out");
      }
      // Counted before the code is compared. After five tries the next one makes 6, which is over
      // the limit, so even the right code is refused then.
      challenge.tries += 1;
      if (challenge.tries > MAX_TRIES) throw refusal(Code.ResourceExhausted, "TOO_MANY_ATTEMPTS", "too many tries");
      if (challenge.code !== code) throw refusal(Code.InvalidArgument, "VERIFICATION_FAILED", "wrong code");
      // A right code uses up its challenge, so it can't be traded for a second review token.
      store.values.delete(`consignment-challenge/${challengeId}`);
      const reviewToken = randomUUID();
      store.values.set(`consignment-review/${reviewToken}`, challenge.token);
      return { reviewToken };
    },

    getConsignmentReview: ({ reviewToken }) => {
      const { link, note } = reviewed(reviewToken);
      const consignment = noteNow(backend, note);
      const shown = shownRevision(link, note);
      // Puts the revision meant for this reader into the answer, so a copy doesn't show contents
      // that were added later.
      consignment.currentRevision = shown && revisionNow(backend, shown, false);
      // The first listed revision that this link's role has signed or refused. Its id goes out
      // just when another revision is shown: with an answer on revision 1 and revision 2 on
      // screen, the reader gets the id of 1; otherwise the field is empty.
      const signed = store.consignmentRevisions
        .list(note.id)
        .find(({ acceptances }) => acceptances.some(({ role }) => role === link.role));
      return {
        role: link.role,
        readOnly: link.purpose === "read",
        signedRevisionId: signed && signed.id !== shown?.id ? signed.id : "",
        consignment,
        attachments: store.consignmentAttachments.list(note.id),
      };
    },

    acceptConsignment: (request) => {
      const { link, note } = reviewed(request.reviewToken);
      const { revisionId, revisionSha256, signerName, decision, reservations } = request;
      const current = note.currentRevision;
      // The signer names the revision they saw by id and hash. If the note has changed since,
      // nothing is signed and they have to look at it again.
      if (current?.id !== revisionId || current.sha256 !== revisionSha256) {
        throw refusal(Code.Aborted, "REVISION_CHANGED", "the consignment note has changed");
      }
      if (link.purpose !== "sign") throw refusal(Code.PermissionDenied, "READ_ONLY", "this is a copy");
      const isRefused = decision === ConsignmentSignatureDecision.REFUSE;
      if (!signerName.trim() || !request.authorizedToRepresentParty) throw invalid("the signer is missing");
      // A refusal needs at least one reservation with a reason that isn't blank; an acceptance can
      // do without.
      if (isRefused && !reservations.some(({ reason }) => reason.trim())) throw invalid("say what is wrong");
      const method = ConsignmentSignatureMethod.PHONE_CODE;
      const { role, phone } = link;
      const copyRecipientMasked = maskPhone(phone);
      const signed = signNote(backend, note, {
        role,
        decision,
        signerName,
        reservations,
        method,
        copyRecipientMasked,
      });
      // Made from the note that `signNote` returns and not from the one read above, so the copy
      // rests on the signed state. The signer gets its address on the phone that was confirmed.
      const copy = createLink(backend, signed, { purpose: "read", role, phone, partyCopy: true });
      deliver({ to: phone, kind: "phone", subject: note.documentNumber, text: copy.url });
      return {};
    },

    createConsignmentDownload: async ({ reviewToken }) => {
      const { link, note } = reviewed(reviewToken);
      const revision = shownRevision(link, note);
      // Until the archive state is final there is nothing to hand out, so the call is refused and
      // can be repeated later.
      if (!revision || revisionNow(backend, revision, false).archiveState !== DocumentRenderStatus.FINAL) {
        throw refusal(Code.FailedPrecondition, "NOT_POSSIBLE", "the PDF is being written");
      }
      return { url: await handOutNote(backend, note, revision) };
    },

    createConsignmentAttachmentDownload: ({ reviewToken, attachmentId }) => {
      const { note } = reviewed(reviewToken);
      // The attachment has to belong to the reviewed note; an id from another note is answered
      // like an unknown one.
      const isThere = store.consignmentAttachments.ownerOf(attachmentId) === note.id;
      const file = isThere ? storage.download(attachmentId) : undefined;
      if (!file) throw notFound("document");
      return { url: file.url };
    },

    getConsignmentInspection: ({ token }) => {
      const { link, note } = inspected(token);
      const revision = note.currentRevision && revisionNow(backend, note.currentRevision, false);
      const visitsKey = `consignment-visits/${note.id}`;
      const visits = (store.values.get(visitsKey) ?? []) as { at: string; number: number }[];
      // Each view is recorded, newest first, and `getConsignment` reads the list under the same
      // key. A note without a revision is recorded as number 1.
      store.values.set(visitsKey, [{ at: clock.now().toISOString(), number: revision?.number ?? 1 }, ...visits]);
      return {
        expiresAt: timestampFromDate(new Date(link.expiresAt)),
        view: create(ConsignmentInspectionSchema, {
          documentNumber: note.documentNumber,
          state: note.state,
          mode: note.mode,
          revisionNumber: revision?.number,
          contents: revision?.contents,
          procedureVersion: revision?.procedureVersion,
          signatures: revision?.acceptances.map((acceptance) => {
            // The fields are picked one by one, so other details of an acceptance don't reach the
            // inspector.
            const { role, decision, signerName, method, acceptedAt, evidenceSealed: sealed, reservations } = acceptance;
            return { role, decision, signerName, method, acceptedAt, sealed, reservations };
          }),
        }),
      };
    },

    createConsignmentInspectionDownload: async ({ token }) => {
      const { note } = inspected(token);
      if (!note.currentRevision) throw notFound("version");
      return { url: await handOutNote(backend, note, note.currentRevision) };
    },

    verifyConsignmentDocument: ({ key }) => {
      // The key is worked out for each revision until one matches, so an outdated printout can be
      // checked too; `latestRevisionNumber` then shows that a newer revision exists.
      const revision = store.consignmentRevisions.list().find((entry) => verificationKey(entry) === key);
      const note = store.consignments.get(store.consignmentRevisions.ownerOf(revision?.id ?? "") ?? "");
      // A draft gets the same answer as an unknown key, so its existence isn't given away.
      if (!revision || !note || note.state === ConsignmentStatus.DRAFT) throw notFound("consignment note");
      // Seals are listed just for acceptances that are sealed and say yes; a sealed refusal is
      // left out.
      const { ACCEPT } = ConsignmentSignatureDecision;
      const { acceptances } = revisionNow(backend, revision, false);
      return {
        documentNumber: note.documentNumber,
        profile: revision.contents?.profile,
        revisionNumber: revision.number,
        latestRevisionNumber: note.currentRevision?.number,
        state: note.state,
        revisionSha256: revision.sha256,
        seals: acceptances
          .filter(({ evidenceSealed, decision }) => evidenceSealed && decision === ACCEPT)
          .map(({ role, method, acceptedAt }) => ({ role, method, sealedAt: acceptedAt })),
      };
    },

    verifyDeliveryDocument: ({ key }) => verifyDeliveryDocument(backend, key),
  };
}
