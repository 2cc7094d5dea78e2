import { z } from "zod";

/** How an organization is paid, as far as it has said. */
export const driverPayoutSetupSchema = z.looseObject({
  /** `stripe_connect`: an account with the payment provider. `sepa`: a bank account. Null while the platform offers none. */
  channel: z.enum(["stripe_connect", "sepa"]).nullish(),
  /** `complete`, `unavailable`, or how far an unfinished account has come. */
  payoutAccount: z.string().nullish(),
  termsAccepted: z.boolean().default(false),
  taxEvidenceRecorded: z.boolean().default(false),
});

export type DriverPayoutSetup = z.output<typeof driverPayoutSetupSchema>;

type Setup = DriverPayoutSetup | null | undefined;

export const isPayoutSetupAwaitingReview = (setup: Setup): boolean => setup?.payoutAccount === "pending_review";

export const isPayoutAccountSaved = (setup: Setup): boolean =>
  Boolean(setup?.channel) && (setup?.payoutAccount === "complete" || isPayoutSetupAwaitingReview(setup));

/** Nothing is paid out before the platform's terms are accepted, which hold the leave to write invoices. */
export const isPayoutSetupComplete = (setup: Setup, invoiceAuthorizationAccepted: boolean): boolean =>
  isPayoutAccountSaved(setup) && (setup?.termsAccepted === true || invoiceAuthorizationAccepted);

export const driverPayoutRequirementsSchema = z.object({
  syncErrorCode: z.string().nullish(),
  requirements: z.object({
    entries: z.array(z.object({ category: z.string(), status: z.string() })).default([]),
    pendingVerification: z.array(z.string()).default([]),
    errorCodes: z.array(z.string()).default([]),
    errorDetails: z.array(z.object({ requirement: z.string() })).default([]),
  }),
});
