/*
 * Turns an order's customer tax documents into entries for the documents section.
 * customerTaxDocumentButtons is the way in: given a list, it makes one entry per document, and the
 * state of the preferred file decides on text, click and side actions. Without a list it goes by
 * the order's readiness and the single document, and may ask for billing details, offer a retry or
 * show a general invoice entry. Nothing is fetched here; clicks go out through the handlers of the
 * input.
 */
import { CircleHelp, Mail, ReceiptText } from "lucide-react";
import { dateFormats, formatMoney } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import type { useTranslations } from "#ui/environment";
import type { OrderDocumentButton } from "./order-documents-section";

type Translator = ReturnType<typeof useTranslations<"orderSheet.documents">>;

/** One file of a tax document. */
export type TaxDocumentRendition = {
  documentId: string;
  revisionId: string;
  format: "pdf" | "zugferd_pdf" | "xrechnung_xml";
  state: "ready" | "preparing" | "blocked" | "needs_billing_information" | "temporarily_unavailable";
  /** Why a blocked document needs somebody. */
  attention?: string;
};

/** An invoice that a customer gets for an order, or what corrects it. */
export type CustomerTaxDocument = {
  key: string;
  taxDocumentId: string;
  /**
   * Refers to the taxDocumentId of another document, not to its key or number.
   */
  precedingDocumentId?: string;
  type: "invoice" | "credit_note" | "corrected_invoice";
  supply: "customer_tax_invoice" | "customer_service_fee_invoice";
  documentNumber?: string;
  issuedAt?: Date;
  issuerLegalName?: string;
  /**
   * In cents, and shown only together with a currency.
   */
  grossTotalCents?: number;
  currency?: string;
  canResend: boolean;
  renditions: readonly TaxDocumentRendition[];
};

/** Whether the order can have a tax invoice; other words mean that it can. */
export type TaxInvoiceReadiness = "not_applicable" | "incomplete" | "temporarily_unavailable" | (string & {});

const formatNames = { pdf: "PDF", zugferd_pdf: "PDF (ZUGFeRD)", xrechnung_xml: "XML (XRechnung)" };

/**
 * The action found here is the key into both the descriptions and the clicks of an entry. A new
 * state needs a line here, and a new action one in each of those two tables.
 */
const actionStates = {
  ready: "download",
  temporarily_unavailable: "retry",
  blocked: "blocked",
  needs_billing_information: "complete_billing",
  preparing: "wait",
} as const;

/** People read the PDF; programs find the other formats in the archive. */
const preferredRendition = ({ renditions }: CustomerTaxDocument): TaxDocumentRendition | undefined =>
  renditions.find(({ format }) => format !== "xrechnung_xml") ?? renditions[0];

export function customerTaxDocumentDescription(
  document: CustomerTaxDocument,
  documents: readonly CustomerTaxDocument[],
  locale: string,
  t: Translator,
): string {
  // Stays undefined without an issue date, so that the text for an unknown date can take its
  // place.
  const date = document.issuedAt && dateFormats(locale).date(document.issuedAt);
  // A preceding document that is not in the list, or has no number, leaves the reference out.
  const preceding = documents.find(
    ({ taxDocumentId }) => document.precedingDocumentId && taxDocumentId === document.precedingDocumentId,
  )?.documentNumber;
  const rendition = preferredRendition(document);
  const issuer = [document.issuerLegalName || t("taxDocumentIssuerUnknown"), date ?? t("taxDocumentDateUnknown")];
  const details = [
    document.documentNumber && t("taxDocumentNumber", { number: document.documentNumber }),
    rendition && formatNames[rendition.format],
    preceding && t("taxDocumentReferences", { number: preceding }),
  ];
  // Issuer and date make the first line; number, format and reference the second. A line that
  // comes out empty is dropped, and the section keeps the line break when it shows the text.
  return [issuer, details]
    .map((facts) => joinFacts(facts))
    .filter(Boolean)
    .join("\n");
}

/**
 * The literal types let the translator check these keys.
 */
const blockedKeys = new Map([
  ["standards_validation", "customerTaxInvoiceStandardsFailed"],
  ["artifact_integrity", "customerTaxInvoiceArtifactFailed"],
  ["supplier_not_ready", "customerTaxInvoiceSupplierNotReady"],
] as const);

export function blockedTaxDocumentDescription(document: CustomerTaxDocument, t: Translator): string {
  const attention = preferredRendition(document)?.attention;
  // Searched entry by entry because attention can be any string, which get() on a map with such
  // narrow keys would not accept. An unlisted reason, or none, leads to the general review text.
  const known = [...blockedKeys].find(([reason]) => reason === attention);
  return t(known?.[1] ?? "customerTaxInvoiceReviewRequired");
}

export type CustomerTaxDocumentInput = {
  canManageCustomerBilling: boolean;
  /** The only document of an order that has no list. */
  customerTaxDocument?: CustomerTaxDocument | undefined;
  customerTaxDocuments: readonly CustomerTaxDocument[];
  /** The file that is being fetched. */
  downloadingDocument?: { documentId: string; revisionId?: string } | undefined;
  generationPending?: boolean;
  /**
   * While this is false, the general invoice entry is held back.
   */
  hasDocumentReadResult: boolean;
  locale: string;
  taxInvoiceReadinessState: TaxInvoiceReadiness;
  resendingDocumentId?: string | undefined;
  footnote?: string | undefined;
  t: Translator;
  tInvoice: ReturnType<typeof useTranslations<"businessBilling.invoices">>;
  /**
   * Called without a document by the retry and general entries, so a handler has to cope with
   * undefined.
   */
  onDownload: (document?: CustomerTaxDocument) => void;
  onResend: (document: CustomerTaxDocument) => void;
  onGetHelp: () => void;
  onCompleteBilling: () => void;
};

export function customerTaxDocumentButton(
  input: CustomerTaxDocumentInput,
  document: CustomerTaxDocument,
): OrderDocumentButton {
  const { t, locale, canManageCustomerBilling: isManager, downloadingDocument } = input;
  const rendition = preferredRendition(document);
  // A document without files counts as preparing and so gets the waiting entry.
  const action = actionStates[rendition?.state ?? "preparing"];
  const label = t("taxDocumentTitle", {
    document: input.tInvoice(`types.${document.type}`),
    supply: input.tInvoice(`kinds.${document.supply}`),
  });
  const isResending = document.taxDocumentId === input.resendingDocumentId;
  // Both ids have to match, so a download of another revision does not put a spinner here. A
  // download given without a revisionId matches no file.
  const isDownloading =
    rendition !== undefined &&
    downloadingDocument?.documentId === rendition.documentId &&
    downloadingDocument.revisionId === rendition.revisionId;
  // Functions, so that only the text of the chosen action is built.
  const descriptions = {
    download: () => customerTaxDocumentDescription(document, input.customerTaxDocuments, locale, t),
    retry: () => customerTaxDocumentDescription(document, input.customerTaxDocuments, locale, t),
    blocked: () => blockedTaxDocumentDescription(document, t),
    complete_billing: () => billingDescription(isManager, t),
    wait: () => t("preparingCustomerTaxInvoiceDescription"),
  };
  // An undefined click turns the entry into a plain status line. That is how members who can't
  // manage billing see what is missing without a button.
  const clicks = {
    download: () => input.onDownload(document),
    // A retry asks for the same document in the same way as a download.
    retry: () => input.onDownload(document),
    blocked: undefined,
    complete_billing: isManager ? () => input.onCompleteBilling() : undefined,
    wait: undefined,
  };
  // An amount of 0 is still shown if there is a currency, because only undefined rules it out.
  const { grossTotalCents, currency } = document;
  return {
    key: `tax-document-${document.key}`,
    label,
    icon: ReceiptText,
    description: descriptions[action](),
    meta: grossTotalCents !== undefined && currency ? formatMoney(grossTotalCents, currency, locale) : undefined,
    onClick: clicks[action],
    pending: isDownloading || action === "wait",
    secondaryActions: [
      ...(document.canResend
        ? [
            {
              key: "resend",
              label: isResending ? t("resendingCustomerTaxInvoice") : t("resendTaxDocument", { document: label }),
              icon: Mail,
              pending: isResending,
              onClick: () => input.onResend(document),
            },
          ]
        : []),
      ...(action === "blocked"
        ? [{ key: "help", label: t("getDocumentHelp"), icon: CircleHelp, onClick: () => input.onGetHelp() }]
        : []),
    ],
  };
}

const billingDescription = (isManager: boolean, t: Translator) =>
  t(isManager ? "completeBillingDetailsDescription" : "completeBillingDetailsMemberDescription");

/** The tax documents of an order, or what stands in their place. */
export function customerTaxDocumentButtons(input: CustomerTaxDocumentInput): OrderDocumentButton[] {
  const { t, customerTaxDocuments: documents, taxInvoiceReadinessState: readiness, footnote } = input;
  // A list takes precedence: readiness and the single document are not looked at once it has an
  // entry.
  if (documents.length > 0) {
    const buttons = documents.map((document) => customerTaxDocumentButton(input, document));
    // Only the last entry carries the footnote, so of three documents it is the one at index 2.
    // The entry is copied, not changed.
    return buttons.map((button, index) =>
      index === buttons.length - 1 && footnote ? { ...button, footnote } : button,
    );
  }
  const document = input.customerTaxDocument;
  const state = document?.renditions[0]?.state;
  // A single document outweighs "not_applicable" and goes on through the checks below.
  if (readiness === "not_applicable" && !document) return [];
  // Comes before the retry, so missing billing details win: readiness "temporarily_unavailable"
  // with a file in "needs_billing_information" asks for the details.
  if (readiness === "incomplete" || state === "needs_billing_information") {
    const isManager = input.canManageCustomerBilling;
    return [
      {
        key: "completeBillingDetails",
        label: t(isManager ? "completeBillingDetails" : "billingDetailsRequired"),
        icon: ReceiptText,
        description: billingDescription(isManager, t),
        onClick: isManager ? () => input.onCompleteBilling() : undefined,
      },
    ];
  }
  if (readiness === "temporarily_unavailable" || state === "temporarily_unavailable") {
    return [
      {
        key: "retryCustomerTaxInvoice",
        label: t("retryCustomerTaxInvoice"),
        icon: ReceiptText,
        description: t("customerTaxInvoiceTemporarilyUnavailable"),
        onClick: () => input.onDownload(),
      },
    ];
  }
  // Before the documents have been read, it is not known whether there is something to offer.
  if (!input.hasDocumentReadResult) return [];
  return [
    {
      key: "customerTaxInvoice",
      label: t(input.generationPending ? "preparingCustomerTaxInvoice" : "customerTaxInvoice"),
      icon: ReceiptText,
      description: t("customerTaxInvoiceDescription"),
      onClick: () => input.onDownload(),
      pending: input.generationPending ?? false,
    },
  ];
}
