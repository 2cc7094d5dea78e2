/*
 * Offers two kinds of zip export for a period: delivery proofs of completed orders, and a month's
 * invoices with earnings statements. A request stores only a small task; its state follows from
 * the time since begunAt, and no file is written in the background. The files are gathered and
 * zipped at the download, so they show orders and invoices as they are at that moment. Both kinds
 * share the same task store and limit, but ask for different permissions.
 */
import { randomUUID } from "node:crypto";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { zipSync } from "fflate";
import type { Permission } from "#auth-config";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DocumentRenderStatus, type DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import type { Backend } from "../backend";
import { earningsStatements } from "../payments/earnings-statements";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";
import { issueDueInvoices } from "./fee-invoices";
import { handOut } from "./hand-out";
import { archiveInvoice } from "./invoice-files";
import { referenceOf, writeOrderPaper } from "./order-paper";

type Export = {
  organizationId: string;
  /**
   * Readiness and expiry are both counted from this time.
   */
  begunAt: string;
  /** Days; the second no longer belongs to the export. */
  from: string;
  to: string;
  /**
   * Stays empty for transport evidence; the accounting download writes a PDF and a CSV from these.
   */
  statementIds: string[];
};

const WRITING_MS = 2_500;
const MOST_AT_ONCE = 3;
const FILES_IN_PART = 60;
/**
 * Days in this form sort as text in the order of time, which the comparisons of from and to rely
 * on.
 */
const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** Bundles of papers for a period: for the tax adviser, and as proof of what was driven. */
export function documentExportMethods(backend: Backend): Partial<ServiceImpl<typeof DocumentService>> {
  const { store, clock, storage } = backend;
  const statements = earningsStatements(backend);
  const key = (exportId: string) => `document-export/${exportId}`;

  const isReady = ({ begunAt }: Export) => clock.now().getTime() - Date.parse(begunAt) >= WRITING_MS;
  const stateOf = (task: Export) => (isReady(task) ? DocumentRenderStatus.FINAL : DocumentRenderStatus.RENDERING);

  function begin(task: Omit<Export, "begunAt">): string {
    // The value store also holds entries of other kinds, so the name is checked before the value
    // is read as an export; key with an empty id gives the common prefix.
    const running = [...store.values].filter(([name, value]) => {
      const other = value as Export;
      return name.startsWith(key("")) && other.organizationId === task.organizationId && !isReady(other);
    });
    // Both kinds count together, and finished exports no longer count. With three still in the
    // works, a fourth is refused until one of them is 2.5 seconds old.
    if (running.length >= MOST_AT_ONCE) throw new ConnectError("too many exports at once", Code.ResourceExhausted);
    const exportId = randomUUID();
    store.values.set(key(exportId), { ...task, begunAt: clock.now().toISOString() });
    return exportId;
  }

  function find(
    context: HandlerContext,
    permission: Permission,
    request: { organizationId: string; exportId: string },
  ) {
    const { organizationId } = callerWith(context, permission, request.organizationId);
    const task = store.values.get(key(request.exportId)) as Export | undefined;
    // An export of another organization gets the same answer as an unknown id, so the caller
    // cannot tell that it exists.
    if (task?.organizationId !== organizationId) throw notFound("export");
    return task;
  }

  /** The carrier's delivered orders of the period. */
  const ordersOf = ({ organizationId, from, to }: Export) =>
    store.orders.list().filter(({ status, assignment, updatedAt }) => {
      // The Swedish locale writes days as 2024-05-31, which compares as text with from and to.
      // Berlin time decides the day: an update at 22:30 UTC on 31 May belongs to 1 June. It is the
      // day of the last update, so a later change to the order can move it into another period.
      const day = updatedAt ? timestampDate(updatedAt).toLocaleDateString("sv", { timeZone: "Europe/Berlin" }) : "";
      return (
        status === OrderStatus.COMPLETED && assignment?.organizationId === organizationId && day >= from && day < to
      );
    });

  const partsOf = (name: string, fileCount: number) => {
    // 130 files make three parts, the last with 10 files and a name ending in -3. Up to 60 files
    // make one part without a number in its name, and no files make no part at all.
    const partCount = Math.ceil(fileCount / FILES_IN_PART);
    return Array.from({ length: partCount }, (_, index) => ({
      fileName: partCount > 1 ? `${name}-${index + 1}.zip` : `${name}.zip`,
      partNumber: index + 1,
      partCount,
    }));
  };

  function evidence(exportId: string, task: Export) {
    // Counted anew at each call, so the number can still change after the export was requested.
    const fileCount = ordersOf(task).length;
    const isFinal = isReady(task);
    return {
      exportId,
      organizationId: task.organizationId,
      state: stateOf(task),
      parts: isFinal ? partsOf(`nachweise-${task.from}`, fileCount) : [],
      fileCount: isFinal ? fileCount : 0,
    };
  }

  function accounting(exportId: string, task: Export) {
    // The bundle is provisional while its month is still running. For May, to is 1 June, so it
    // stops being provisional on that day in Berlin.
    const day = clock.now().toLocaleDateString("sv", { timeZone: "Europe/Berlin" });
    return {
      exportId,
      state: stateOf(task),
      parts: isReady(task) ? partsOf(`buchhaltung-${task.from.slice(0, 7)}`, 1) : [],
      provisional: day < task.to,
      expiresAt: timestampFromDate(new Date(Date.parse(task.begunAt) + 86_400_000)),
    };
  }

  /** The invoices of a month's orders: the carrier's own, and those that it got from the platform. */
  async function invoiceFiles(task: Export): Promise<Record<string, Uint8Array>> {
    const { organizationId, from, to } = task;
    // Has to run before the documents are listed, so that invoices issued here are found by the
    // loop below.
    for (const order of ordersOf(task)) issueDueInvoices(backend, order);
    const files: Record<string, Uint8Array> = {};
    for (const { display, latestRevision } of store.documents.list(organizationId)) {
      // Invoices are chosen by the start of their service period, not by their issue date; one
      // without that start is left out.
      const day = display?.servicePeriodStart ?? "";
      if (day < from || day >= to) continue;
      // Awaited before the artifacts are read from storage below; an artifact without stored bytes
      // is skipped.
      await archiveInvoice(backend, latestRevision);
      for (const { id, fileName } of latestRevision?.artifacts ?? []) {
        const bytes = storage.read(id);
        if (bytes) files[`rechnungen/${fileName}`] = bytes;
      }
    }
    return files;
  }

  const zip = (fileName: string, files: Record<string, Uint8Array>) =>
    handOut(backend, { fileName, contentType: "application/zip" }, zipSync(files));

  return {
    requestTransportEvidenceExport: ({ organizationId, periodFrom: from, periodTo: to }, context) => {
      const caller = callerWith(context, "fleetControl", organizationId);
      // Since to is excluded, two equal days would be an empty period and are refused. A single
      // day needs the following day as to.
      if (!DAY.test(from) || !DAY.test(to) || from >= to) throw invalid("choose a period");
      const exportId = begin({ organizationId: caller.organizationId, from, to, statementIds: [] });
      return { export: evidence(exportId, store.values.get(key(exportId)) as Export) };
    },

    getTransportEvidenceExport: (request, context) => ({
      export: evidence(request.exportId, find(context, "fleetControl", request)),
    }),

    createTransportEvidenceExportDownload: async (request, context) => {
      const task = find(context, "fleetControl", request);
      const orders = ordersOf(task);
      // Parts are numbered from 1, so part 1 is index 0. A number out of range gives undefined and
      // ends as not found.
      const part = partsOf(`nachweise-${task.from}`, orders.length)[request.partNumber - 1];
      if (!part || !isReady(task)) throw notFound("file");
      const files: Record<string, Uint8Array> = {};
      // Of 130 orders, part 2 takes the indexes 60 to 119. The orders are listed anew for each
      // download, so the parts fit together only while that list stays the same.
      for (const order of orders.slice((part.partNumber - 1) * FILES_IN_PART, part.partNumber * FILES_IN_PART)) {
        files[`zustellnachweis-${referenceOf(order)}.pdf`] = await writeOrderPaper("Zustellnachweis", order);
      }
      return zip(part.fileName, files);
    },

    requestMarketplaceAccountingExport: ({ organizationId, month, statementIds }, context) => {
      const caller = callerWith(context, "fleetBilling", organizationId);
      const from = `${month}-01`;
      if (!DAY.test(from)) throw invalid("choose a month");
      // A day without a time is parsed as midnight UTC, so the month is also advanced in UTC;
      // local time could shift the day. 2024-12 gives from 2024-12-01 and to 2025-01-01.
      const next = new Date(Date.parse(from));
      next.setUTCMonth(next.getUTCMonth() + 1);
      const to = next.toISOString().slice(0, 10);
      const exportId = begin({ organizationId: caller.organizationId, from, to, statementIds });
      return accounting(exportId, store.values.get(key(exportId)) as Export);
    },

    getMarketplaceAccountingExport: (request, context) =>
      accounting(request.exportId, find(context, "fleetBilling", request)),

    createMarketplaceAccountingExportDownload: async (request, context) => {
      const task = find(context, "fleetBilling", request);
      // Accounting bundles come as a single part, so no other number exists.
      if (request.partNumber !== 1 || !isReady(task)) throw notFound("file");
      const month = task.from.slice(0, 7);
      const files = await invoiceFiles(task);
      for (const statementId of task.statementIds) {
        const { pdf, csv } = await statements.write(task.organizationId, statementId);
        files[`abrechnung-${month}.pdf`] = pdf;
        files[`abrechnung-${month}.csv`] = csv;
      }
      return zip(`buchhaltung-${month}.zip`, files);
    },
  };
}
