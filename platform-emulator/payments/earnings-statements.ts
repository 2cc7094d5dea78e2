/*
 * Keeps earnings statements as documents whose file is worked out when somebody downloads it. A
 * request stores the terms under the statement id and a document that is still rendering. No timer
 * finishes it: each lookup goes through find, which moves it to final once the writing time has
 * passed. A download therefore looks the document up first, insists on the final state, and then
 * has the rows written from the stored terms and the earnings booked by then.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type Document,
  type DocumentDownload,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentSchema,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import { StatementExportFormat, TaxSummaryKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { RequestDriverEarningsStatementRequest } from "#sdk/gen/payments/v1/wallet_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { handOut } from "../documents/hand-out";
import { writeListPaper } from "../documents/list-paper";
import { invalid, notFound } from "../rpc/refusal";
import { earningsBetween } from "./carrier-earnings";

export const EARNINGS_STATEMENT = "driver_earnings_statement";

/** So long the platform takes to write one. */
const WRITING_MS = 1_500;

type Terms = { periodStart: string; periodEnd: string; language: string; isAnnual: boolean };

const formats = {
  [StatementExportFormat.PDF]: { format: DocumentFormat.PDF, contentType: "application/pdf", extension: "pdf" },
  [StatementExportFormat.CSV]: { format: DocumentFormat.CSV, contentType: "text/csv", extension: "csv" },
};

/** Lists of a period's earnings. They are asked for, and ready a moment later. */
export function earningsStatements(backend: Backend) {
  const { store, clock } = backend;
  // The cast holds for ids that request has handed out, because it stores the terms before it
  // answers. Another id gives undefined, and write fails on taking it apart.
  const termsOf = (statementId: string) => store.values.get(`${EARNINGS_STATEMENT}/${statementId}`) as Terms;

  /** The document as it stands now. */
  function refreshed(document: Document): Document {
    const revision = document.latestRevision;
    // A revision without a creation time counts as begun in 1970, so it becomes final at the first
    // look instead of rendering for good.
    const begun = revision?.createdAt ? timestampDate(revision.createdAt).getTime() : 0;
    if (revision?.state === DocumentRenderStatus.RENDERING && clock.now().getTime() - begun >= WRITING_MS) {
      revision.state = DocumentRenderStatus.FINAL;
      revision.finalizedAt = timestampFromDate(clock.now());
    }
    return document;
  }

  // A statement of another organization gives undefined, just like one that does not exist, so
  // callers cannot tell the two apart. What is found has its state brought up to date.
  function find({ organizationId }: Caller, statementId: string): Document | undefined {
    const document = store.documents.get(`${EARNINGS_STATEMENT}:${statementId}`);
    return document?.organizationId === organizationId ? refreshed(document) : undefined;
  }

  // Builds both formats from the same rows, so PDF and CSV cannot differ in content. The rows come
  // from earningsBetween, newest first and without the end of the period.
  async function write(organizationId: string, statementId: string): Promise<{ pdf: Uint8Array; csv: Uint8Array }> {
    const { periodStart, periodEnd, language, isAnnual } = termsOf(statementId);
    const isEnglish = language === "en";
    const amount = new Intl.NumberFormat(language, { minimumFractionDigits: 2 });
    const date = new Intl.DateTimeFormat(language, { dateStyle: "medium", timeZone: "Europe/Berlin" });
    const rows = earningsBetween(store, organizationId, periodStart, periodEnd).map((activity) => {
      // Amounts carry their sign in the direction. A debit of 1250 becomes -1250 and, in English,
      // "-12.50 EUR".
      const cents = Number(activity.amountCents) * (activity.direction === "credit" ? 1 : -1);
      const reference = activity.orderId ? activity.orderId.slice(-6).toUpperCase() : activity.id.toUpperCase();
      return [date.format(new Date(activity.createdAt)), reference, `${amount.format(cents / 100)} EUR`];
    });
    const head = isEnglish ? ["Date", "Reference", "Amount"] : ["Datum", "Referenz", "Betrag"];
    const annual = isEnglish ? "Annual summary" : "Jahresübersicht";
    const title = isAnnual ? annual : isEnglish ? "Earnings statement" : "Abrechnung";
    // Cells are quoted and parted by semicolons because German amounts contain a comma, as in
    // "12,50 EUR". The byte order mark put before the text below lets spreadsheet programs
    // recognise UTF-8, which "Jahresübersicht" and other umlauts need.
    const csv = [head, ...rows].map((cells) => cells.map((cell) => `"${cell}"`).join(";")).join("\r\n");
    return { pdf: await writeListPaper(title, [head, ...rows]), csv: new TextEncoder().encode(`\ufeff${csv}`) };
  }

  return {
    isOne: (documentId: string) => documentId.startsWith(`${EARNINGS_STATEMENT}:`),

    /** Begins a statement and answers with its id. */
    request({ organizationId }: Caller, request: RequestDriverEarningsStatementRequest): string {
      const { periodStart, periodEnd, language, kind } = request;
      const format = request.format === StatementExportFormat.UNSPECIFIED ? undefined : formats[request.format];
      if (!format) throw invalid("a statement is written as PDF or CSV");
      // The test is negated on purpose: an unreadable date parses to NaN, every comparison with
      // NaN is false, and so it is refused too. A period of no length is refused as well.
      if (!(Date.parse(periodStart) < Date.parse(periodEnd))) throw invalid("the period ends before it begins");
      const statementId = randomUUID();
      const isAnnual = kind === TaxSummaryKind.ANNUAL_TAX_SUMMARY;
      store.values.set(`${EARNINGS_STATEMENT}/${statementId}`, { periodStart, periodEnd, language, isAnnual });
      // The Swedish locale writes dates as 2025-01-31, so slicing gives the year or the year and
      // month. Berlin time matters at the edges: 2024-12-31T23:00Z is already 2025-01-01 there,
      // which names the file 2025-01, or 2025 for an annual one.
      const month = new Date(periodStart).toLocaleDateString("sv", { timeZone: "Europe/Berlin" });
      const name = language === "en" ? "earnings" : "abrechnung";
      // The extension is split off because it belongs in the file name, while the rest is spread
      // into the artifact.
      const { extension, ...artifact } = format;
      const fileName = `${name}-${month.slice(0, isAnnual ? 4 : 7)}.${extension}`;
      const document = create(DocumentSchema, {
        id: `${EARNINGS_STATEMENT}:${statementId}`,
        kind: DocumentType.DRIVER_EARNINGS_STATEMENT,
        sourceResourceType: EARNINGS_STATEMENT,
        sourceResourceId: statementId,
        organizationId,
        latestRevision: {
          id: `${statementId}-1`,
          revisionNumber: 1,
          state: DocumentRenderStatus.RENDERING,
          createdAt: timestampFromDate(clock.now()),
          artifacts: [{ id: `${statementId}-file`, ...artifact, fileName }],
        },
      });
      store.documents.put(document.id, document, organizationId);
      return statementId;
    },

    list: (caller: Caller, statementId: string): Document[] => {
      const document = find(caller, statementId);
      return document ? [document] : [];
    },

    write,

    async download(caller: Caller, documentId: string): Promise<DocumentDownload> {
      // The document id is the constant, a colon and the statement id; the added 1 skips the
      // colon.
      const statementId = documentId.slice(EARNINGS_STATEMENT.length + 1);
      const revision = find(caller, statementId)?.latestRevision;
      const [artifact] = revision?.artifacts ?? [];
      if (!artifact || revision?.state !== DocumentRenderStatus.FINAL) throw notFound("statement");
      const { pdf, csv } = await write(caller.organizationId, statementId);
      return handOut(backend, artifact, artifact.format === DocumentFormat.CSV ? csv : pdf);
    },
  };
}
