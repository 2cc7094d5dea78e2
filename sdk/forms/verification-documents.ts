import { z } from "zod";
import { dateTimeField, textField } from "./fields";

export const IDENTITY_DOCUMENT_TYPES = ["id_card", "passport", "residence_permit"] as const;

/** A file that somebody has uploaded for a check. Without an id nothing has arrived yet. */
export const uploadedDocumentSchema = z.strictObject({
  id: z.string().trim(),
  name: z.string().trim(),
  size: z.int().min(0),
  mimeType: z.string().trim().optional(),
  uploadedAt: dateTimeField,
  status: z.enum(["pending", "submitted", "processing", "verified", "rejected"]).optional(),
});

const twoSides = { front: uploadedDocumentSchema.optional(), back: uploadedDocumentSchema.optional() };

/** The papers that a driver hands in before the first job. */
export const driverDocumentsSchema = z.strictObject({
  tradeLicense: z.strictObject({ pages: z.array(uploadedDocumentSchema) }).optional(),
  identityDocument: z.strictObject({ type: z.enum(IDENTITY_DOCUMENT_TYPES).default("id_card"), ...twoSides }),
  driverLicense: z.strictObject(twoSides).optional(),
  profilePhoto: uploadedDocumentSchema.optional(),
  additionalDocuments: z.array(uploadedDocumentSchema).optional(),
  confirmation: z.strictObject({ agreedToTerms: z.boolean().default(false) }).optional(),
});

export type UploadedDocument = z.infer<typeof uploadedDocumentSchema>;
export type DriverDocuments = z.infer<typeof driverDocumentsSchema>;

/** What the licence form says about a field. */
export const licenseAttestationMessages = {
  licenseIssuingCountryRequired: "Choose the country that issued your licence.",
  licenseExpiryRequired: "Enter the day your licence expires.",
  licenseExpiryInvalid: "Enter a valid expiry date.",
  licenseClassRequired: "Enter your licence class.",
};

/** What a driver declares about the driving licence. */
export function licenseAttestationSchema(messages = licenseAttestationMessages) {
  return z.strictObject({
    licenseIssuingCountry: z.string().trim().length(2, messages.licenseIssuingCountryRequired),
    licenseExpiry: z
      .string()
      .trim()
      .min(1, { error: messages.licenseExpiryRequired, abort: true })
      .pipe(z.iso.date(messages.licenseExpiryInvalid)),
    licenseClass: textField(32, messages.licenseClassRequired),
    attestedValidLicense: z.boolean().default(false),
    attestedTradeRegistration: z.boolean().default(false),
    confirmedAt: dateTimeField.optional(),
  });
}

type DocumentCheck = {
  category: string;
  /** The papers handed in so far. */
  compliance?: Partial<DriverDocuments> | undefined;
  hasProfilePhoto: boolean;
  /** Papers handed in before this moment no longer count. */
  uploadedAfter?: Date | undefined;
  /** The result of the live identity check, where it takes the place of photos of the identity card. */
  identityCheckPassed?: boolean | undefined;
};

/**
 * Whether everything of one kind of paper has been handed in. For lists of what a driver or a company still owes.
 * @public
 */
export function isDocumentCategoryComplete(check: DocumentCheck): boolean {
  const { compliance, uploadedAfter } = check;
  const counts = (document?: UploadedDocument) =>
    !!document?.id && (!uploadedAfter || Date.parse(document.uploadedAt) > uploadedAfter.getTime());

  switch (check.category) {
    case "profile_photo":
      return check.hasProfilePhoto && counts(compliance?.profilePhoto);
    case "driver_license":
      return counts(compliance?.driverLicense?.front) && counts(compliance?.driverLicense?.back);
    case "identity_document":
      return (
        check.identityCheckPassed ??
        (counts(compliance?.identityDocument?.front) && counts(compliance?.identityDocument?.back))
      );
    case "trade_license":
      return counts(compliance?.tradeLicense?.pages[0]) && counts(compliance?.tradeLicense?.pages[1]);
    case "bank_details":
    case "tax_evidence":
      return true;
    default:
      return false;
  }
}
