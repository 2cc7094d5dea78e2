/*
 * Uploads a bank proof in three steps that depend on each other: announce the file with its size
 * and checksum, send its bytes to the target this returns, then complete the proof by its id. A
 * step that throws ends the upload, so a proof is not completed after a failed transfer.
 */
import type { PayoutDestinationClient } from "#app/billing/payout-destinations";
import { sha256Hex, uploadPresignedDocument } from "#app/runtime";
import type { BankProof, PayoutDestination } from "#sdk/gen/payments/v1/payout_destination_pb";

/** Hands in a paper that shows who holds a bank account. */
export async function uploadBankProof(
  client: Pick<PayoutDestinationClient, "prepareProof" | "completeProof">,
  destination: PayoutDestination,
  file: File,
  proofId: string,
): Promise<BankProof> {
  const { proof, ...upload } = await client.prepareProof(destination, {
    proofId,
    filename: file.name,
    contentType: file.type,
    sizeBytes: file.size,
    checksumSha256: await sha256Hex(file),
  });
  await uploadPresignedDocument(upload, file);
  return client.completeProof(proof.id);
}
