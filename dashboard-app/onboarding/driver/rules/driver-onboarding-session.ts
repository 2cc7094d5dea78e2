import { z } from "zod";
import { EMPLOYMENT_TYPES } from "#sdk/forms";
import { normalizeDriverOnboardingDraft } from "./driver-onboarding-draft";

const draftField = z.unknown().optional().transform(normalizeDriverOnboardingDraft);

const joinRequestSchema = z.object({
  id: z.string().nullish(),
  status: z.string().nullish(),
  offer: z
    .object({
      organizationName: z.string().nullish(),
      employmentType: z.enum(EMPLOYMENT_TYPES),
      compensation: z.string(),
      vehicleProvided: z.boolean(),
      message: z.string().nullish(),
    })
    .nullish(),
  activeOrganizationName: z.string().nullish(),
});

/** What the platform answers about the signed-in driver's application. */
export const driverOnboardingSessionSchema = z.looseObject({
  draft: draftField,
  submitted: draftField.nullish(),
  status: z.enum(["draft", "submitted", "under_review", "approved", "changes_requested"]).default("draft"),
  updatedAt: z.string().nullish(),
  submittedAt: z.string().nullish(),
  stripeAccountId: z.string().nullish(),
  /** `check`: a live check takes the place of photos of the identity card. */
  identityMode: z.string().nullish(),
  /** What the platform asks for next. */
  currentStep: z.string().nullish(),
  /** How far the search for a fleet has come. */
  joinRequest: joinRequestSchema.nullish(),
});

export type DriverOnboardingSession = z.output<typeof driverOnboardingSessionSchema>;
export type DriverFleetJoinRequest = z.output<typeof joinRequestSchema>;
