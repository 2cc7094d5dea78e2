/*
 * Produces the PDF and XML files of stored invoices on demand and hands out links to them.
 * archiveInvoice writes the missing files and records size and hash on the artifacts; downloadKept
 * then reads both from there, so it has to run second.
 */
import { createHash } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type DocumentArtifact,
  type DocumentDownload,
  DocumentDownloadSchema,
  DocumentFormat,
  type DocumentRevision,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import type { Backend } from "../backend";
import { moneyOf } from "../orders/order-money";
import { notFound } from "../rpc/refusal";
import { amountText } from "./amount-text";
import { writeListPaper } from "./list-paper";

type Display = NonNullable<DocumentRevision["display"]>;

/** The platform's invoice for an order names the insurance beside its own fee. */
function partsOf({ store }: Pick<Backend, "store">, revision?: DocumentRevision): string[][] {
  // A revision does not name its document, so the document is found by its latest revision. An
  // earlier revision matches none and gets no breakdown.
  const document = store.documents.list().find(({ latestRevision }) => latestRevision?.id === revision?.id);
  const isForFee = document?.kind === DocumentType.CUSTOMER_SERVICE_FEE_INVOICE;
  const order = isForFee ? store.orders.get(document.sourceResourceId) : undefined;
  const { fee, premium } = order ? moneyOf(order) : { fee: 0n, premium: 0n };
  // Without a premium the fee is the whole total, and a breakdown would add nothing.
  if (premium === 0n) return [];
  return [
    ["davon Servicegebühr", amountText(fee)],
    ["davon Transportversicherung", amountText(premium)],
  ];
}

const writePdf = (display: Display, parts: string[][]): Promise<Uint8Array> =>
  writeListPaper(`Rechnung ${display.documentNumber}`, [
    ["Von", display.issuerLegalName],
    ["An", display.recipientLegalName],
    ["Leistungszeitraum", `${display.servicePeriodStart} bis ${display.servicePeriodEnd}`],
    ["Netto", amountText(display.netTotalCents)],
    ["Umsatzsteuer", amountText(display.taxTotalCents)],
    ["Gesamt", amountText(display.grossTotalCents)],
    ...parts,
  ]);

/**
 * Takes number and gross from the same display as the PDF, so the two files agree.
 */
const writeXml = ({ documentNumber, grossTotalCents }: Display): Uint8Array =>
  new TextEncoder().encode(
    `<?xml version="1.0" encoding="UTF-8"?>\n<Invoice number="${documentNumber}" grossCents="${grossTotalCents}"/>\n`,
  );

/** Writes an invoice's files the first time that somebody wants to know what they are, and keeps them. */
export async function archiveInvoice(backend: Pick<Backend, "storage" | "store">, revision?: DocumentRevision) {
  const { display, artifacts = [] } = revision ?? {};
  const parts = partsOf(backend, revision);
  for (const artifact of artifacts) {
    // A hash marks a file as written, so repeated calls keep the first bytes. Without display
    // there is nothing to write from.
    if (!display || artifact.sha256) continue;
    const { id, fileName, contentType, format } = artifact;
    const bytes = format === DocumentFormat.XML_CII ? writeXml(display) : await writePdf(display, parts);
    backend.storage.write({ id, fileName, contentType }, bytes);
    // The artifact is changed in place, so whoever holds this revision sees the values. They are
    // set after the write: if that throws, the hash stays empty and the next call tries again.
    artifact.byteSize = BigInt(bytes.length);
    artifact.sha256 = createHash("sha256").update(bytes).digest("hex");
  }
}

/** Where a kept file can be fetched. */
export function downloadKept({ storage }: Pick<Backend, "storage">, artifact: DocumentArtifact): DocumentDownload {
  // archiveInvoice stores the file under the artifact's id; if it has not run, there may be
  // nothing to find here.
  const download = storage.download(artifact.id);
  if (!download) throw notFound("document");
  const { fileName, contentType, sha256, byteSize } = artifact;
  const expiresAt = timestampFromDate(download.expiresAt);
  return create(DocumentDownloadSchema, { url: download.url, fileName, contentType, sha256, byteSize, expiresAt });
}
