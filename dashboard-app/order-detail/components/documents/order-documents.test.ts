/*
 * Checks the rows an order's papers section offers by calling customerTaxDocumentButtons and
 * orderDocumentButtons directly, with plain objects and without rendering. The first test runs a
 * table of cases: each lays its overrides over one shared input and compares labels, descriptions
 * and amounts with the English text. The second feeds finished tax buttons into the full list and
 * compares keys and their order. The real English messages are loaded, so rewording one of them
 * can break a case here.
 */
import { createTranslator } from "use-intl/core";
import { expect, it } from "vitest";
import texts from "#locales/en/dashboard.json";
import {
  type CustomerTaxDocument,
  type CustomerTaxDocumentInput,
  customerTaxDocumentButtons,
} from "./customer-tax-documents";
import { orderDocumentButtons } from "./order-document-buttons";

const t = createTranslator({ locale: "en", messages: texts, namespace: "orderSheet.documents" }) as never;
const tInvoice = createTranslator({ locale: "en", messages: texts, namespace: "businessBilling.invoices" }) as never;
const nothing = () => {};
const rendition = { documentId: "d1", revisionId: "r1", format: "pdf", state: "ready" } as const;
/**
 * The issue time, 22:30 UTC on 31 March, is expected as Apr 1, 2026 below, so the date has to be
 * formatted in a zone at least ninety minutes ahead of UTC and not by the UTC day. The 8216 cents
 * are expected as €82.16.
 */
const invoice: CustomerTaxDocument = {
  key: "1",
  taxDocumentId: "d1",
  type: "invoice",
  supply: "customer_tax_invoice",
  documentNumber: "R-1",
  issuedAt: new Date("2026-03-31T22:30:00Z"),
  issuerLegalName: "Lahn Kurier GmbH",
  grossTotalCents: 8216,
  currency: "EUR",
  canResend: true,
  renditions: [rendition],
};
/**
 * The precedingDocumentId is the invoice's d1; the expected row turns it into the readable number
 * R-1.
 */
const creditNote: CustomerTaxDocument = {
  ...invoice,
  key: "2",
  taxDocumentId: "d2",
  precedingDocumentId: "d1",
  type: "credit_note",
  documentNumber: "G-1",
  renditions: [{ ...rendition, documentId: "d2" }],
};
const input: CustomerTaxDocumentInput = {
  t,
  tInvoice,
  locale: "en",
  canManageCustomerBilling: true,
  customerTaxDocuments: [],
  hasDocumentReadResult: true,
  taxInvoiceReadinessState: "ready",
  onDownload: nothing,
  onResend: nothing,
  onGetHelp: nothing,
  onCompleteBilling: nothing,
};
/**
 * Keeps canResend true from the base invoice, which is why the damaged file is still expected to
 * offer sending next to the support action.
 */
const withState = (state: CustomerTaxDocument["renditions"][number]["state"], attention?: string) => ({
  customerTaxDocuments: [{ ...invoice, renditions: [{ ...rendition, state, attention }] }],
});

// Expected rows hold label, description, "button" or "status", and amount, followed by the labels
// of the secondary actions.
it.each<[string, Partial<CustomerTaxDocumentInput>, unknown[]]>([
  [
    "an invoice and what corrects it",
    { customerTaxDocuments: [invoice, creditNote], footnote: "Kept for ten years", resendingDocumentId: "d2" },
    [
      [
        "Invoice · Transport",
        "Lahn Kurier GmbH · Apr 1, 2026\nNo. R-1 · PDF",
        "button",
        "€82.16",
        "Send Invoice · Transport again",
      ],
      [
        "Credit note · Transport",
        "Lahn Kurier GmbH · Apr 1, 2026\nNo. G-1 · PDF · Refers to no. R-1",
        "button",
        "€82.16",
        "Sending…",
      ],
    ],
  ],
  [
    "a document without facts",
    {
      customerTaxDocuments: [
        {
          ...invoice,
          issuerLegalName: "",
          issuedAt: undefined,
          documentNumber: "",
          canResend: false,
          currency: "",
          renditions: [],
        },
      ],
    },
    [["Invoice · Transport", "The invoice is being prepared. This can take a few minutes.", "status", undefined]],
  ],
  [
    "a damaged file",
    withState("blocked", "artifact_integrity"),
    [
      [
        "Invoice · Transport",
        "The invoice file is damaged. Support can issue it again.",
        "status",
        "€82.16",
        "Send Invoice · Transport again",
        "Contact support",
      ],
    ],
  ],
  [
    "missing details, for a member",
    { canManageCustomerBilling: false, taxInvoiceReadinessState: "incomplete" },
    [
      [
        "Billing details missing",
        "Ask an administrator to complete them. The invoice follows after that.",
        "status",
        undefined,
      ],
    ],
  ],
  [
    "a pause of the service",
    { taxInvoiceReadinessState: "temporarily_unavailable" },
    [["Request invoice again", "The invoice is not available right now. Try again later.", "button", undefined]],
  ],
  ["an order that gets none", { taxInvoiceReadinessState: "not_applicable" }, []],
])("lists %s", (_name, more, expected) => {
  // The merge is shallow, so a case that sets customerTaxDocuments replaces the empty default list
  // as a whole.
  const buttons = customerTaxDocumentButtons({ ...input, ...more });
  const seen = buttons.map(({ label, description, onClick, meta, secondaryActions = [] }) => [
    ...[label, description, onClick ? "button" : "status", meta],
    ...secondaryActions.map((action) => action.label),
  ]);
  expect(seen).toEqual(expected);
  // The footnote stands under the last row alone: two documents with a footnote give undefined,
  // then the text. Cases without one expect undefined throughout.
  expect(buttons.map(({ footnote }) => footnote)).toEqual(
    buttons.map((_, index) => (index === buttons.length - 1 ? more.footnote : undefined)),
  );
});

it("lists an order's papers by what its viewer may have", () => {
  // Leaves out canTransferPresignedFiles, so the first check shows what remains without file
  // transfers: package labels and the scan table.
  const all = {
    t,
    deliveryNoteLabel: "Delivery note",
    podEvidenceBundleLabel: "All proof",
    canUseOrderReceipt: true,
    customerTaxButtons: customerTaxDocumentButtons({ ...input, customerTaxDocuments: [invoice] }),
    canExportDeliveryNote: true,
    canExportEarningsStatement: true,
    podSummaryPending: true,
    hasPackageLabels: true,
    hasPackageScanExport: true,
  };
  const keys = (more: object) => orderDocumentButtons({ ...all, ...more }).map(({ key }) => key);
  const own = ["packageLabels", "packageScansCsv"];
  expect(keys({})).toEqual(own);
  expect(keys({ canTransferPresignedFiles: true })).toEqual([
    "orderReceipt",
    "tax-document-1",
    "deliveryNote",
    "earnings",
    "podSummary",
    ...own,
  ]);
  // The tax button is passed in ready-made, yet it has to vanish together with the receipt once
  // canUseOrderReceipt is false.
  expect(keys({ canTransferPresignedFiles: true, canUseOrderReceipt: false })).not.toContain("tax-document-1");
});
