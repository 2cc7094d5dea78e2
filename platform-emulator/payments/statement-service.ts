/*
 * Serves a business its monthly statements, their lines and a PDF of each. Every handler first
 * issues the months that have ended, so the status a reader sees follows the clock without a
 * separate job. Statements are looked up among those of the caller's organization, and lists leave
 * in pages.
 */
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import { PDFDocument, StandardFonts } from "pdf-lib";
import type { BillingStatement, InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import type { Backend } from "../backend";
import { amountText } from "../documents/amount-text";
import { callerWith } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { invalid, notFound } from "../rpc/refusal";
import { issueStatements } from "./statements";

/** What businesses owe that pay once a month, newest first. */
export function statementMethods({ store, clock }: Backend): Partial<ServiceImpl<typeof InvoicingService>> {
  function statementOf(context: HandlerContext, statementId: string): BillingStatement {
    const { organizationId } = callerWith(context, "businessManagement");
    issueStatements({ store }, organizationId, clock.now());
    // Searching the caller's own list makes another organization's statement look the same as one
    // that does not exist.
    const statement = store.billingStatements.list(organizationId).find(({ id }) => id === statementId);
    if (!statement) throw notFound("statement");
    return statement;
  }

  return {
    listBillingStatements: (request, context) => {
      const caller = callerWith(context, "businessManagement", request.organizationId);
      issueStatements({ store }, caller.organizationId, clock.now());
      // Periods are written as year and month, such as 2025-11, so comparing them as text also
      // orders them by time.
      const newestFirst = store.billingStatements
        .list(caller.organizationId)
        .sort((a, b) => b.billingPeriod.localeCompare(a.billingPeriod));
      const { page: statements, nextPageToken } = tokenPage(newestFirst, request);
      return { statements, nextPageToken };
    },

    listBillingStatementLines: (request, context) => {
      const { id } = statementOf(context, request.statementId);
      // Sorted by the second of completion, oldest first; a line without a time counts as 0 and
      // comes first. The bigint difference becomes a Number because sort expects one.
      const inOrder = store.billingStatementLines
        .list(id)
        .sort((a, b) => Number((a.completedAt?.seconds ?? 0n) - (b.completedAt?.seconds ?? 0n)));
      const { page: lines, nextPageToken } = tokenPage(inOrder, request);
      return { lines, nextPageToken };
    },

    getBillingStatementDocument: async ({ statementId }, context) => {
      const statement = statementOf(context, statementId);
      // An open statement has neither a number nor bank details yet, and its total can still grow.
      if (statement.status === "open") throw invalid("the period still runs");
      const pdf = await PDFDocument.create();
      const font = await pdf.embedFont(StandardFonts.Helvetica);
      const { statementNumber, billingPeriod, lineCount, totalAmountCents, fundingInstructions } = statement;
      const text = [
        `Abrechnung ${statementNumber}`,
        `Zeitraum ${billingPeriod}, ${lineCount} Aufträge`,
        `Gesamtbetrag ${amountText(totalAmountCents)}`,
        `${fundingInstructions?.accountHolderName ?? ""}   IBAN ${fundingInstructions?.iban ?? ""}`,
      ];
      // An A4 page in points, measured from the bottom left corner. The four lines have their
      // baselines at 760, 736, 712 and 688.
      pdf.addPage([595, 842]).drawText(text.join("\n"), { x: 56, y: 760, size: 12, lineHeight: 24, font });
      return { pdf: await pdf.save(), fileName: `${statementNumber}.pdf` };
    },
  };
}
