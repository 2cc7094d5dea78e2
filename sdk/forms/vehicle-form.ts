/*
 * Builds a Zod schema for one vehicle on each call, from the messages and the date passed in, and
 * derives the form's type from it.
 */
import { z } from "zod";
import { textField } from "./fields";
import { validateLicensePlate } from "./license-plate";
import { uploadedDocumentSchema } from "./verification-documents";

const FIRST_YEAR = 1980;

/** What the vehicle form says about a field. */
export const vehicleFormMessages = {
  vehicleTypeRequired: "Choose a vehicle type.",
  vehicleColorTooLong: "This colour is too long.",
  licensePlateRequired: "Enter the licence plate.",
  licensePlateTooLong: "This licence plate is too long.",
  licensePlateInvalid: "Enter a valid licence plate.",
  yearInvalid: "Enter a valid year.",
};

/** The vehicle that a driver brings along. */
export function vehicleFormSchema(messages = vehicleFormMessages, now = new Date()) {
  // Unknown keys are refused. The plate is trimmed first, so spaces alone count as empty, and
  // abort ends the checks there, without the invalid message on top. The latest year is fixed when
  // the schema is built: a date in 2026 admits 1980 to 2027, and a schema kept past New Year keeps
  // its old limit.
  return z.strictObject({
    vehicleType: textField(60, messages.vehicleTypeRequired),
    brand: textField(120).optional(),
    model: textField(120).optional(),
    color: z.string().trim().max(60, messages.vehicleColorTooLong).optional(),
    licensePlate: z
      .string()
      .trim()
      .min(1, { error: messages.licensePlateRequired, abort: true })
      .max(32, { error: messages.licensePlateTooLong, abort: true })
      .refine((plate) => validateLicensePlate(plate).isValid, messages.licensePlateInvalid),
    year: z
      .int(messages.yearInvalid)
      .min(FIRST_YEAR, messages.yearInvalid)
      .max(now.getFullYear() + 1, messages.yearInvalid)
      .optional(),
    cargoCapacityKg: z.int().min(0).optional(),
    cargoVolumeM3: z.number().min(0).optional(),
    registrationDocument: uploadedDocumentSchema.optional(),
  });
}

export type VehicleForm = z.infer<ReturnType<typeof vehicleFormSchema>>;
