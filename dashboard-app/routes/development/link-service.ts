/*
 * Answers the calls of the public consignment pages from memory, for signing, inspecting and
 * verifying. The fragment given at creation selects the variant, and the handlers share a stored
 * signature and a counter through the closure. After a signature is accepted, later reviews show
 * it first as unsealed and then as sealed, which lets the page go through its waiting state.
 * Another transport starts again without a signature.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createRouterTransport } from "@connectrpc/connect";
import {
  ConsignmentAttachmentKind,
  ConsignmentDocumentKind,
  ConsignmentInspectionSchema,
  ConsignmentLinkService,
  ConsignmentPartyRole,
  ConsignmentSignatureMethod,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { fixtureNote, inDays, signed } from "./fixture-notes";
import { placeholderFile } from "./member-service";

/**
 * Also written out in the label of the signing link on the fixture page, so the two have to change
 * together.
 */
const CODE = "807391";
const RESEND_MS = 15_000;
/**
 * Number of reviews after signing that still show the signature as unsealed.
 */
const SEALED_AFTER_REVIEWS = 2;
const DIGEST = "0f1e2d3c4b5a69788796a5b4c3d2e1f00f1e2d3c4b5a69788796a5b4c3d2e1f0";

const { SENDER, CARRIER } = ConsignmentPartyRole;
const { AWAITING_SENDER, ISSUED, CANCELLED } = ConsignmentStatus;

/**
 * Attaches the reason as an `ErrorInfo` detail, so a client can tell cases apart by a fixed word
 * instead of by the message text.
 */
const refuse = (code: Code, message: string, reason: string) =>
  new ConnectError(message, code, undefined, [{ desc: ErrorInfoSchema, value: { reason } }]);

/** What a link leads to, in the state that the fragment names. */
export function createFixtureLinkTransport(fragment: string) {
  const isCopy = fragment === "copy";
  // Stays undefined until `acceptConsignment` is called; the reviews read it to decide whether
  // there is a signature to show.
  let acceptance: ReturnType<typeof signed> | undefined;
  let reviewsSince = 0;
  // Revision 2 with the sender's and carrier's signatures, used for the party copy and for the
  // inspection.
  const inTransit = { revisionNumber: 2, acceptances: [signed(SENDER), signed(CARRIER)] };

  return createRouterTransport(({ service }) => {
    service(ConsignmentLinkService, {
      getConsignmentInvitation: () => ({
        role: SENDER,
        maskedPhone: "•••• 5678",
        expiresAt: inDays(14),
        locale: "en",
        readOnly: isCopy,
        partyCopy: isCopy,
      }),
      startConsignmentVerification: () => ({
        challengeId: "challenge",
        resendAt: timestampFromMs(Date.now() + RESEND_MS),
      }),
      // Compares the code as text and looks at nothing else in the request, so the challenge id
      // plays no part.
      verifyConsignmentPhone({ code }) {
        if (code !== CODE) throw refuse(Code.InvalidArgument, "wrong code", "VERIFICATION_FAILED");
        return { reviewToken: "review" };
      },
      getConsignmentReview() {
        // The copy shows an issued note and leaves the counter alone.
        if (isCopy) {
          const consignment = fixtureNote("1", ISSUED, inTransit);
          return { role: SENDER, readOnly: true, signedRevisionId: "earlier-revision", consignment };
        }
        // Counts only once there is a signature, and before the comparison below: the first and
        // second review after signing give 1 and 2 and stay unsealed, the third gives 3 and is
        // sealed.
        if (acceptance) reviewsSince += 1;
        // Spread into a new object, so the stored signature itself is not altered.
        const own = acceptance && { ...acceptance, evidenceSealed: reviewsSince > SEALED_AFTER_REVIEWS };
        return {
          role: SENDER,
          consignment: fixtureNote("1", AWAITING_SENDER, { acceptances: own ? [own] : [] }),
          attachments: [
            {
              kind: ConsignmentAttachmentKind.ACCOMPANYING_DOCUMENT,
              file: { id: "delivery-note", fileName: "Lieferschein-48211.pdf" },
              archiveState: DocumentRenderStatus.FINAL,
            },
          ],
        };
      },
      acceptConsignment({ signerName, decision, reservations }) {
        const method = ConsignmentSignatureMethod.PHONE_CODE;
        // Keeps what the signer entered but no more than the first reservation: two become one,
        // and an empty list stays empty.
        acceptance = signed(SENDER, { signerName, decision, method, reservations: reservations.slice(0, 1) });
        return {};
      },
      createConsignmentDownload: () => ({ url: placeholderFile() }),
      createConsignmentAttachmentDownload: () => ({ url: placeholderFile() }),
      createConsignmentInspectionDownload: () => ({ url: placeholderFile() }),
      getConsignmentInspection() {
        if (fragment === "inspect-expired") {
          throw refuse(Code.Unauthenticated, "inspection link expired", "INSPECTION_EXPIRED");
        }
        // Builds the inspection view from an ordinary note, so number, contents and signatures
        // agree with the party copy. `evidenceSealed` is called `sealed` in the view.
        const { documentNumber, state, mode, currentRevision } = fixtureNote("1", ISSUED, inTransit);
        const view = create(ConsignmentInspectionSchema, {
          documentNumber,
          state,
          mode,
          revisionNumber: currentRevision?.number,
          contents: currentRevision?.contents,
          procedureVersion: currentRevision?.procedureVersion,
          signatures: currentRevision?.acceptances.map((signature) => ({
            role: signature.role,
            decision: signature.decision,
            signerName: signature.signerName,
            method: signature.method,
            acceptedAt: signature.acceptedAt,
            sealed: signature.evidenceSealed,
            reservations: signature.reservations,
          })),
        });
        return { expiresAt: inDays(7), view };
      },
      // Only `verify-superseded` reports revision 1 against a latest of 2; the other fragments
      // report 2 of 2. Cancellation shows in the state alone, with revision and seals unchanged.
      verifyConsignmentDocument: () => ({
        documentNumber: fixtureNote("1", ISSUED).documentNumber,
        profile: ConsignmentDocumentKind.INTERNATIONAL_CMR,
        revisionNumber: fragment === "verify-superseded" ? 1 : 2,
        latestRevisionNumber: 2,
        state: fragment === "verify-cancelled" ? CANCELLED : ISSUED,
        revisionSha256: DIGEST,
        seals: [
          { role: SENDER, method: ConsignmentSignatureMethod.CARRIER_DEVICE, sealedAt: signed(SENDER).acceptedAt },
          { role: CARRIER, method: ConsignmentSignatureMethod.ACCOUNT, sealedAt: signed(CARRIER).acceptedAt },
        ],
      }),
    });
  });
}
