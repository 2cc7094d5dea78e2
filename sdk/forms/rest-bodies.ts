/*
 * Gathers the body schemas of the REST routes in one table, so that a route finds its check by
 * key. Larger schemas come from neighbouring modules; small ones are written in place. The objects
 * built here are strict, so an unknown key refuses the whole body instead of being dropped. A
 * caller has to deal with null before parsing, and null differs from an empty strict object, which
 * still demands an object without keys. In a profile update the first and last name come together
 * or not at all, yet an empty update passes.
 */
import { z } from "zod";
import { SUPPORTED_LOCALES } from "../locale";
import { companyProfileWriteSchema } from "./company-profile";
import { companyRulesWriteSchema } from "./company-rules";
import { customerAgreementWriteSchema } from "./customer-agreement";
import { driverOnboardingSchemas, EMPLOYMENT_TYPES, storedPhoneField } from "./driver-onboarding";
import { idField, textField } from "./fields";
import { FLEET_LIST_IMPORT_REQUEST, FLEET_SETUP_STEP_REQUEST } from "./fleet-setup";
import {
  geocodeSchema,
  mapAutocompleteSchema,
  mapPlaceDetailsSchema,
  mapPlaceIdRefreshSchema,
  mapRouteOptimizationSchema,
} from "./map-requests";
import {
  podDestinationCreateSchema,
  podDestinationUpdateSchema,
  podReplaySchema,
  podSubscriptionSchema,
} from "./pod-destinations";

/**
 * Blanks are trimmed before the length is measured, so a message of blanks alone is refused and
 * blanks around a text do not count towards the limit.
 */
const chatText = textField(16_384);
/**
 * Draft and submission both come from this one call, so the phone rule is handed over once for the
 * two of them.
 */
const driverOnboarding = driverOnboardingSchemas({ phone: storedPhoneField });

/** Changes of the signed-in user's profile. */
export const userProfileUpdateSchema = z
  .strictObject({
    first_name: textField(80).optional(),
    last_name: textField(80).optional(),
    name: z.string().trim().min(1).optional(),
    language: z.enum(SUPPORTED_LOCALES).optional(),
    phone_number: z.string().optional(),
    e_receipt_email: z.string().optional(),
    e_receipt_enabled: z.boolean().optional(),
    proof_of_delivery_enabled: z.boolean().optional(),
  })
  .refine((profile) => (profile.first_name === undefined) === (profile.last_name === undefined), {
    path: ["last_name"],
    error: "Send both first and last name",
  });

/** A fleet's offer to a driver who looks for work. */
export const fleetJoinOfferSchema = z.strictObject({
  employmentType: z.enum(EMPLOYMENT_TYPES),
  compensation: textField(200),
  vehicleProvided: z.boolean(),
  message: z.string().trim().max(2000).nullish(),
});

/** Closes an organization; the user has typed its short name to confirm. */
export const organizationActionSchema = z.strictObject({
  confirmationSlug: z.string().min(1),
  organizationId: z.string().min(1),
});

/** The bodies of the platform's REST routes, by route. Null stands for a route that takes none. */
export const REST_BODY_SCHEMAS = {
  confirmedOrganizationDeletion: organizationActionSchema,
  dismissGettingStarted: null,
  driverJoinRequestAction: z.strictObject({ joinRequestId: idField.optional() }),
  driverJoinRequestMessage: z.strictObject({ joinRequestId: idField.optional(), message: chatText }),
  driverOnboardingDraft: driverOnboarding.patch,
  driverOnboardingPayout: z.strictObject({ payoutSetup: z.record(z.string(), z.unknown()) }),
  driverOnboardingSubmit: driverOnboarding.submission,
  fleetJoinRequestAction: z.strictObject({}),
  fleetJoinOffer: fleetJoinOfferSchema,
  fleetJoinRequestMessage: z.strictObject({ message: chatText }),
  fleetCompanyProfile: companyProfileWriteSchema,
  fleetCompanyRules: companyRulesWriteSchema,
  fleetCustomerAgreement: customerAgreementWriteSchema,
  fleetPlatformFeatures: z.strictObject({ enabled: z.boolean() }),
  fleetSetupInterpret: FLEET_SETUP_STEP_REQUEST,
  fleetSetupListRead: FLEET_LIST_IMPORT_REQUEST,
  geocode: geocodeSchema,
  mapAutocomplete: mapAutocompleteSchema,
  mapPlaceDetails: mapPlaceDetailsSchema,
  mapPlaceIdRefresh: mapPlaceIdRefreshSchema,
  mapRouteOptimization: mapRouteOptimizationSchema,
  payoutMethod: z.strictObject({ debitCardToken: z.string().min(1).max(255) }),
  podCreate: podDestinationCreateSchema,
  podReplay: podReplaySchema,
  podSubscription: podSubscriptionSchema,
  podUpdate: podDestinationUpdateSchema,
  userProfileUpdate: userProfileUpdateSchema,
  validateOnboardingCompliance: null,
} satisfies Record<string, z.ZodType | null>;

/**
 * The table uses "satisfies" rather than a type annotation, so this is the union of the exact
 * route keys and not just string. It also lets each entry keep its own schema type: a key known to
 * hold a schema can be parsed without a null check, while a key known only as RestBodyKey needs
 * one. Renaming an entry changes this type, and typed callers with the old name stop compiling.
 */
export type RestBodyKey = keyof typeof REST_BODY_SCHEMAS;
