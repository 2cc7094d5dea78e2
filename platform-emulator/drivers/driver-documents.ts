/*
 * Takes in one paper of a driver's application, checks who sends it, its type and its size in that
 * order, and puts it into the storage.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { Backend } from "../backend";
import { callerIn } from "../rpc/caller-context";
import { forbidden, invalid } from "../rpc/refusal";

const MAX_BYTES = 10_485_760;
const FILE_TYPES = ["application/pdf", "image/jpeg", "image/png"];

/** Keeps the papers that drivers hand in with their application. */
export const driverDocumentMethods = ({ storage }: Backend): Partial<ServiceImpl<typeof OnboardingService>> => ({
  uploadOnboardingDocument: ({ driverId, organizationId, documentType, filename, contentType, data }, context) => {
    // A driver can hand in papers for himself only, so the id in the request must be the signed-in
    // user's.
    if (callerIn(context, organizationId).userId !== driverId) throw forbidden("somebody else is signed in");
    if (!documentType || !FILE_TYPES.includes(contentType)) throw invalid("send a PDF, JPEG or PNG");
    // The limit is 10 × 1024 × 1024 bytes. A file of exactly that size passes, an empty one does
    // not.
    if (data.length === 0 || data.length > MAX_BYTES) throw invalid("send a file of up to 10 MiB");
    return { documentId: storage.write({ fileName: filename, contentType }, data) };
  },
});
