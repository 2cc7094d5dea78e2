import { z } from "zod";
import { dateTimeField } from "./fields";
import {
  cityField,
  countryField,
  driverRegistrationMessages,
  personalDetailsSchema,
  personalDetailsShape,
  postalCodeField,
  streetField,
} from "./registration-fields";
import { vehicleFormMessages, vehicleFormSchema } from "./vehicle-form";
import { driverDocumentsSchema, licenseAttestationMessages, licenseAttestationSchema } from "./verification-documents";

/** Licence classes that drivers of the platform need, from the smallest vehicle to the largest. */
export const DRIVING_LICENCE_CLASSES = ["B", "BE", "C1", "C1E", "C", "CE"] as const;

/** Ways in which a fleet employs a driver. */
export const EMPLOYMENT_TYPES = ["minijob", "part_time", "full_time", "subcontractor"] as const;

export const DRIVER_TRAINING_VERSION = "driver-training-v1";

/** A phone number as it is stored, with its country code. */
export const storedPhoneField = z
  .string()
  .trim()
  .regex(/^\+[1-9]\d{6,14}$/, driverRegistrationMessages.phoneInvalid);

type DriverOnboardingOptions<Phone extends z.ZodType> = {
  messages?: typeof driverRegistrationMessages & typeof vehicleFormMessages & typeof licenseAttestationMessages;
  phone: Phone;
  now?: () => Date;
};

const defaultMessages = { ...driverRegistrationMessages, ...vehicleFormMessages, ...licenseAttestationMessages };

/**
 * A driver's application in its three forms: the `draft` as the platform keeps it, the `patch` that saves some of it,
 * and the `submission` that hands it in.
 */
export function driverOnboardingSchemas<Phone extends z.ZodType>({
  messages = defaultMessages,
  phone,
  now = () => new Date(),
}: DriverOnboardingOptions<Phone>) {
  const identity = z.strictObject(personalDetailsShape(messages, phone, now));
  const sections = {
    profile: z.strictObject({
      address: z.strictObject({
        street: streetField(messages),
        postalCode: postalCodeField(messages),
        city: cityField(messages),
        country: countryField(messages),
        placeId: z.string().trim().optional(),
      }),
      preferredCity: z
        .string()
        .trim()
        .min(1, messages.preferredCityRequired)
        .max(120, messages.preferredCityTooLong)
        .optional(),
      licenseClasses: z.array(z.enum(DRIVING_LICENCE_CLASSES)).optional(),
      licenseSince: z
        .int(messages.licenseSinceInvalid)
        .min(1920, messages.licenseSinceInvalid)
        .max(now().getFullYear(), messages.licenseSinceInvalid)
        .optional(),
      fleetEmploymentTypes: z.array(z.enum(EMPLOYMENT_TYPES).exclude(["subcontractor"])).optional(),
    }),
    vehicle: vehicleFormSchema(messages, now()),
    training: z.strictObject({
      completed: z.literal(true),
      completedAt: dateTimeField,
      version: z.literal(DRIVER_TRAINING_VERSION),
    }),
    drivingEligibility: licenseAttestationSchema(messages),
    compliance: driverDocumentsSchema.partial(),
    payout: z.strictObject({ skipForNow: z.boolean() }),
  };
  const rest = {
    agreements: z.record(z.string(), z.unknown()).optional(),
    accountType: z.enum(["independent", "fleet"]).optional(),
    payoutPayload: z.looseObject({ externalAccountId: z.string().nullish() }).optional(),
    // The platform asks for the papers again after a change of name or birthday.
    smartInvalidation: z.looseObject({ pendingComplianceReconfirm: z.boolean().optional() }).optional(),
    _clearSmartInvalidation: z.strictObject({ compliance: z.literal(true) }).optional(),
  };
  const application = { ...z.object(sections).partial().shape, ...rest };

  return {
    draft: z.strictObject({ identity: identity.partial().optional(), ...application }),
    patch: z.strictObject({
      identity: changesOf(identity).optional(),
      profile: changesOf(sections.profile).optional(),
      vehicle: changesOf(sections.vehicle).optional(),
      training: changesOf(sections.training).optional(),
      drivingEligibility: changesOf(sections.drivingEligibility).optional(),
      compliance: sections.compliance.optional(),
      payout: changesOf(sections.payout).optional(),
      agreements: rest.agreements,
      accountType: rest.accountType,
      _clearSmartInvalidation: rest._clearSmartInvalidation,
    }),
    submission: z.strictObject({ identity: personalDetailsSchema(messages, phone, now), ...application }),
  };
}

/** Any of the fields of a section. A default would overwrite what is stored, so none is filled in. */
function changesOf<Shape extends z.ZodRawShape>(section: z.ZodObject<Shape, z.core.$strict>) {
  const fields = Object.entries<z.core.$ZodType>(section.shape).map(([name, field]) => [
    name,
    z.optional(field instanceof z.ZodDefault ? field.unwrap() : field),
  ]);
  return z.strictObject(Object.fromEntries(fields)) as unknown as ReturnType<typeof section.partial>;
}
