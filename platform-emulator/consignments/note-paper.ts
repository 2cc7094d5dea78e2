/*
 * Turns a version of a consignment note into files to download: a PDF for people and a JSON record
 * of the signatures. Both functions only read the note, hand the finished bytes to the document
 * store and return the address. Both also include the key derived from the version's id and hash,
 * which ties the file to exactly that version.
 */
import {
  type Consignment,
  ConsignmentPartyRole,
  type ConsignmentRevision,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Backend } from "../backend";
import { handOut } from "../documents/hand-out";
import { writeListPaper } from "../documents/list-paper";
import { verificationKey } from "./note-links";

/**
 * The sender is not listed, because roleOf falls back to "Absender" for any role not found here.
 */
const ROLES = { [ConsignmentPartyRole.CARRIER]: "Frachtführer", [ConsignmentPartyRole.CONSIGNEE]: "Empfänger" };

/** The printed note: who, from where to where, what, and who has signed. */
export async function handOutNote(backend: Backend, note: Consignment, revision: ConsignmentRevision): Promise<string> {
  const { contents, acceptances, number } = revision;
  // Missing parts are dropped before joining, so a party without an address leaves no stray comma.
  const party = (name: "sender" | "carrier" | "consignee") =>
    [contents?.[name]?.legalName, contents?.[name]?.address].filter(Boolean).join(", ");
  const roleOf = (role: ConsignmentPartyRole) => (ROLES as Record<number, string>)[role] ?? "Absender";
  // Reservations point to goods by line id. If no line matches, the printed row has just the
  // reason.
  const goodsOf = (lineId: string) => contents?.goods.find((line) => line.lineId === lineId)?.description;
  // Each signature is followed directly by its reservations, for example "Vorbehalt Empfänger"
  // with "Stühle: 1 beschädigt".
  const paper = await writeListPaper(`Frachtbrief ${note.documentNumber}, Version ${number}`, [
    ["Absender", party("sender")],
    ["Frachtführer", party("carrier")],
    ["Empfänger", party("consignee")],
    ["Übernahme", `${contents?.takeover?.address} (${contents?.takeoverDate})`],
    ["Ablieferung", contents?.delivery?.address ?? ""],
    ...(contents?.goods ?? []).map((line) => [
      "Ware",
      `${line.packageCount} ${line.packingMethod}: ${line.description}`,
    ]),
    ["Fracht", `${contents?.transportCharges}, zahlt: ${contents?.chargesPayer}`],
    ...acceptances.flatMap(({ role, signerName, reservations }) => [
      ["Unterschrift", `${roleOf(role)}: ${signerName}`],
      ...reservations.map(({ lineId, reason }) => [
        `Vorbehalt ${roleOf(role)}`,
        [goodsOf(lineId), reason].filter(Boolean).join(": "),
      ]),
    ]),
    [`Echtheit: ${backend.origin}/de/cmr/verify#${verificationKey(revision)}`],
  ]);
  const file = { fileName: `${note.documentNumber}.pdf`, contentType: "application/pdf" };
  return handOut(backend, file, paper).url;
}

/** The evidence of the signatures, for whoever has to prove them. */
export function handOutEvidence(backend: Backend, note: Consignment, revision: ConsignmentRevision): string {
  const signatures = revision.acceptances.map(({ role, decision, method, signerName, acceptedAt }) => {
    // The seconds are a bigint, on which JSON.stringify throws, hence the conversion to a number.
    return { role, decision, method, signerName, acceptedAt: Number(acceptedAt?.seconds ?? 0n) };
  });
  const evidence = { documentNumber: note.documentNumber, sha256: revision.sha256, signatures };
  const file = { fileName: `${note.documentNumber}.json`, contentType: "application/json" };
  return handOut(backend, file, Buffer.from(JSON.stringify({ ...evidence, key: verificationKey(revision) }))).url;
}
