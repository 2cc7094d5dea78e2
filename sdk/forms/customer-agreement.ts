/*
 * Describes what a fleet has agreed with a customer on prices, diesel, pallets, papers, payment
 * and duration. One agreement schema serves both the stored record and the change, which add the
 * customer and a version around it. In the agreement itself, what has not been agreed is null and
 * must still be sent, whereas most details of the diesel clause may be left out. That clause needs
 * either a base month or a base value, never both. Unknown fields are refused at each level.
 */
import { z } from "zod";
import { dateField, hasDuplicates, idField, labelField, monthField, textField, versionField } from "./fields";

export const AGREEMENT_PRICE_UNITS = ["per_tour", "per_stop", "per_pallet", "per_km", "per_hour", "flat"] as const;
export const PALLET_EXCHANGES = ["none", "exchange", "pallet_slip"] as const;
/**
 * The agreement takes at most five papers and none twice, which is just enough for this whole
 * list; a sixth kind needs a higher limit there.
 */
export const DELIVERY_PAPERS = ["cmr", "signed_delivery_note", "pallet_slip", "pod_photo", "weighing_slip"] as const;

/**
 * Amounts are whole cents from 0 to 100,000,000, which is 1,000,000.00 in the main currency unit.
 * A price may be zero but not negative, so a discount can't be entered as a price of its own.
 */
const agreementPriceSchema = z.strictObject({
  label: textField(100),
  unit: z.enum(AGREEMENT_PRICE_UNITS),
  amountCents: z.int().min(0).max(100_000_000),
  // Null for every vehicle.
  vehicleTypeId: textField(100).nullable(),
  note: textField(200).nullable(),
});

/** How prices follow the price of diesel. */
export const dieselClauseSchema = z
  .strictObject({
    basis: z.enum(["price", "index"]),
    baseMonth: monthField.optional(),
    baseValue: z.number().positive().optional(),
    dieselSharePercent: z.number().positive().max(100),
    lagMonths: z.int().min(0).max(12).optional(),
    averageMonths: z.int().min(1).max(12).optional(),
    priceAdjustmentPer100L: z.number().min(-1000).max(1000).optional(),
    deadBandPercent: z.number().min(0).max(100).optional(),
    surchargeOnly: z.boolean().optional(),
    capPercent: z.number().min(0).max(100).optional(),
    roundingStep: z.number().min(0).max(10).optional(),
  })
  .refine((clause) => (clause.baseMonth === undefined) !== (clause.baseValue === undefined), {
    path: ["baseMonth"],
    error: "Set exactly one of baseMonth or baseValue",
  });

/** What a fleet and one of its customers have agreed on. */
export const customerAgreementSchema = z
  .strictObject({
    prices: z.array(agreementPriceSchema).max(20),
    dieselClause: dieselClauseSchema.nullable(),
    palletExchange: z.enum(PALLET_EXCHANGES),
    palletNote: textField(200).nullable(),
    requiredDocuments: z.array(z.enum(DELIVERY_PAPERS)).max(5),
    paymentTermDays: z.int().min(0).max(180).nullable(),
    validFrom: dateField.nullable(),
    validUntil: dateField.nullable(),
    note: textField(500).nullable(),
  })
  .refine((agreement) => !hasDuplicates(agreement.requiredDocuments), {
    path: ["requiredDocuments"],
    error: "A document is listed twice",
  })
  .refine(({ validFrom, validUntil }) => !validFrom || !validUntil || validFrom <= validUntil, {
    path: ["validUntil"],
    error: "validUntil must not be before validFrom",
  });

/** The agreement with one customer as the platform keeps it. */
export const customerAgreementRecordSchema = z.strictObject({
  crmAccountId: idField,
  customerName: labelField,
  agreement: customerAgreementSchema,
  version: versionField,
  updatedAt: z.string().nullable(),
  updatedByName: z.string().nullable(),
});

/**
 * Wraps the list in an object. A single record that breaks the schema makes the whole answer fail,
 * because the array is checked as one.
 */
export const customerAgreementsResponseSchema = z.strictObject({
  agreements: z.array(customerAgreementRecordSchema),
});

/** A change of the agreement with one customer. */
export const customerAgreementWriteSchema = z.strictObject({
  customerName: labelField,
  agreement: customerAgreementSchema,
  expectedVersion: versionField,
});

export type AgreementPrice = z.infer<typeof agreementPriceSchema>;
export type DieselClause = z.infer<typeof dieselClauseSchema>;
/**
 * This is the agreement after parsing. The type can't express the rules between fields, such as an
 * end that is not before the start, so a value built by hand still has to go through the schema.
 */
export type CustomerAgreement = z.infer<typeof customerAgreementSchema>;
export type CustomerAgreementRecord = z.infer<typeof customerAgreementRecordSchema>;
export type CustomerAgreementWrite = z.infer<typeof customerAgreementWriteSchema>;

/**
 * Passes the schema as it stands, so it can serve as the start for a customer without an
 * agreement. All importers get the same object and the same two arrays: spread it and replace
 * fields, as pushing a price into it would change the default for everybody.
 */
export const DEFAULT_CUSTOMER_AGREEMENT: CustomerAgreement = {
  prices: [],
  dieselClause: null,
  palletExchange: "none",
  palletNote: null,
  requiredDocuments: [],
  paymentTermDays: null,
  validFrom: null,
  validUntil: null,
  note: null,
};
