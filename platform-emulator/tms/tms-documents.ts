/*
 * Puts contract papers in front of another document service: invoices and a contract summary are
 * built from the stored contract data on each call, and requests for other papers go to the
 * wrapped methods. Listing and downloading share the same two builders, so a download finds just
 * those documents that the caller's organization could list. documentOf gives both kinds one shape
 * and prefixes their ids, which is how a download is told apart from the other service's.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentSchema,
  type DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import type { Backend } from "../backend";
import { amountText } from "../documents/amount-text";
import { handOut } from "../documents/hand-out";
import { writeListPaper } from "../documents/list-paper";
import { callerWith } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { contractOf } from "./tms-contract-service";
import { invoicesOf } from "./tms-invoices";

const PREFIX = "tms:";
const { FLEET_SUBSCRIPTION_INVOICE, TMS_CONTRACT_SUMMARY } = DocumentType;
const OURS = [FLEET_SUBSCRIPTION_INVOICE, TMS_CONTRACT_SUMMARY];

/**
 * The zone is fixed because a moment late in the UTC day is already the next date in Germany:
 * 22:30 UTC on 30 June prints as 1 July.
 */
const day = (date: Date) => date.toLocaleDateString("de-DE", { timeZone: "Europe/Berlin" });

type Methods = Partial<ServiceImpl<typeof DocumentService>>;

/** Adds the papers of contracts to those that the service knows: invoices, and what was agreed. */
export function withTmsDocuments(backend: Backend, others: Methods): Methods {
  function invoiceDocuments(organizationId: string): Document[] {
    return invoicesOf(backend, organizationId).map((invoice) =>
      documentOf(organizationId, {
        kind: FLEET_SUBSCRIPTION_INVOICE,
        id: invoice.id,
        number: invoice.number,
        issuedAt: invoice.periodEnd,
        formats: [DocumentFormat.PDF, DocumentFormat.XML_CII],
      }),
    );
  }

  function summaries(organizationId: string): Document[] {
    const contract = contractOf(backend, organizationId);
    // Gives one summary or none: without a commitment date there is no agreement to show.
    if (!contract?.committedAt) return [];
    // Characters five to ten of the organization id make the number, so org-kessler gives
    // TRV-KESSLE-1.
    const number = `TRV-${organizationId.toUpperCase().slice(4, 10)}-1`;
    const { committedAt: issuedAt } = contract;
    return [
      documentOf(organizationId, {
        kind: TMS_CONTRACT_SUMMARY,
        id: "contract",
        number,
        issuedAt,
        formats: [DocumentFormat.PDF],
      }),
    ];
  }

  return {
    ...others,

    listDocuments: (request, context) => {
      const kinds = request.kind ? [request.kind] : request.kinds;
      // A request without kinds, or with even one kind from elsewhere, goes to the other service
      // as a whole; the two lists are not merged.
      if (kinds.length === 0 || !kinds.every((kind) => OURS.includes(kind))) {
        if (!others.listDocuments) throw notFound("document");
        return others.listDocuments(request, context);
      }
      const { organizationId } = callerWith(context, "fleetBilling", request.organizationId);
      return {
        documents: [...invoiceDocuments(organizationId), ...summaries(organizationId)].filter(({ kind }) =>
          kinds.includes(kind),
        ),
      };
    },

    createDocumentDownload: async (request, context) => {
      if (!request.documentId.startsWith(PREFIX)) {
        if (!others.createDocumentDownload) throw notFound("document");
        return others.createDocumentDownload(request, context);
      }
      // The organization comes from the caller, which matters because each contract summary
      // carries the id tms:contract and only the organization tells them apart.
      const { organizationId } = callerWith(context, "fleetBilling");
      const document = [...invoiceDocuments(organizationId), ...summaries(organizationId)].find(
        ({ id }) => id === request.documentId,
      );
      if (!document) throw notFound("document");
      const number = document.display?.documentNumber ?? "";
      // The source id has no prefix, so it matches the invoice's own id. A contract summary finds
      // no invoice and takes the contract wording below.
      const invoice = invoicesOf(backend, organizationId).find(({ id }) => id === document.sourceResourceId);
      // XML is the only format checked by name; any other value falls through to the PDF.
      if (request.format === DocumentFormat.XML_CII) {
        const xml = `<?xml version="1.0"?><Invoice><Number>${number}</Number></Invoice>`;
        const file = { fileName: `${number}.xml`, contentType: "application/xml" };
        return handOut(backend, file, new TextEncoder().encode(xml));
      }
      const rows = invoice
        ? [
            ["Netto", amountText(invoice.netCents)],
            ["Brutto", amountText(invoice.grossCents)],
          ]
        : [["Transportmanagement", "Es gelten die vereinbarten Preise."]];
      const issuedAt = document.display?.issuedAt;
      const paper = await writeListPaper(`${invoice ? "Rechnung" : "Vertrag"} ${number}`, [
        ["Datum", issuedAt ? day(timestampDate(issuedAt)) : ""],
        ...rows,
      ]);
      return handOut(backend, { fileName: `${number}.pdf`, contentType: "application/pdf" }, paper);
    },
  };
}

type Paper = {
  kind: DocumentType;
  id: string;
  number: string;
  issuedAt: NonNullable<Document["display"]>["issuedAt"];
  formats: DocumentFormat[];
};

function documentOf(organizationId: string, { kind, id, number, issuedAt, formats }: Paper): Document {
  const display = { issuedAt, documentNumber: number };
  // The papers are built as finished: one revision, numbered 1 and final, with an artifact for
  // each format that the Paper names.
  return create(DocumentSchema, {
    id: PREFIX + id,
    kind,
    sourceResourceType: kind === TMS_CONTRACT_SUMMARY ? "tms_contract" : "tms_invoice",
    sourceResourceId: id,
    organizationId,
    display,
    latestRevision: {
      id: `${id}-1`,
      revisionNumber: 1,
      state: DocumentRenderStatus.FINAL,
      createdAt: issuedAt,
      finalizedAt: issuedAt,
      artifacts: formats.map((format) => ({ id: `${id}-${format}`, format })),
      display,
    },
  });
}
