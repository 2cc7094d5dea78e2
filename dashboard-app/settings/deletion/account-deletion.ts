import { z } from "zod";
import { DashboardApiError, type DashboardJsonRequest, requestDashboardJson } from "#app/runtime";
import { organizationActionSchema } from "#sdk/forms";
import { accountDeletionPlan, organizationDeletionPlan } from "./deletion-plans";

/** The platform refused to delete, or to say what that would involve. */
export class AccountDeletionApiError extends Error {
  override readonly name = "AccountDeletionApiError";
  constructor(
    message: string,
    readonly code: string | null,
    readonly status: number,
  ) {
    super(message);
  }
}

const organization = { organizationId: z.string(), organizationName: z.string() };

const deleted = z.object({ ...organization, success: z.literal(true) });
const closed = z.object({ ...organization, retained: z.boolean(), success: z.boolean() });
const closureRequested = z.object({
  ...organization,
  alreadyRequested: z.boolean(),
  closed: z.literal(false),
  holdCodes: organizationDeletionPlan.shape.holdCodes,
  requestedAt: z.string(),
  requestId: z.string(),
  status: z.literal("requested"),
  success: z.boolean(),
});

async function request<Answer>(failure: string, options: DashboardJsonRequest<Answer>): Promise<Answer> {
  try {
    return await requestDashboardJson(options);
  } catch (error) {
    if (!(error instanceof DashboardApiError)) throw error;
    throw new AccountDeletionApiError(error.message || failure, error.code ?? null, error.status);
  }
}

/** What would become of each workspace if the user deleted the account. */
export const requestAccountDeletionPlan = (signal?: AbortSignal) =>
  request("Failed to load account deletion plan.", {
    method: "GET",
    path: "/api/users/me/account-deletion-plan",
    responseSchema: accountDeletionPlan,
    signal,
  });

/** Whether the active organization can be deleted, and what stands in the way. */
export const requestOrganizationDeletionPlan = (signal?: AbortSignal) =>
  request("Failed to load organization deletion preview.", {
    method: "GET",
    path: "/api/users/me/organization-deletion-plan",
    responseSchema: organizationDeletionPlan,
    signal,
  });

/** The organization, and its short name as the user has typed it to confirm. */
export type OrganizationAction = z.infer<typeof organizationActionSchema>;

const organizationAction =
  <Answer>(name: string, responseSchema: z.ZodType<Answer>, failure: string) =>
  (body: OrganizationAction, signal?: AbortSignal) =>
    request(failure, {
      method: "POST",
      path: `/api/users/me/${name}`,
      body,
      requestSchema: organizationActionSchema,
      responseSchema,
      signal,
    });

export const requestOrganizationDelete = organizationAction(
  "organization-delete",
  deleted,
  "Failed to delete workspace.",
);

/** Closes an organization; what the law wants kept stays. */
export const requestOrganizationRetainedClosure = organizationAction(
  "organization-retained-closure",
  closed,
  "Failed to close retained organization.",
);

/** Asks the platform's staff to close an organization. It stays until they have. */
export const requestOrganizationManualClosure = organizationAction(
  "organization-manual-closure-request",
  closureRequested,
  "Failed to request manual organization closure.",
);
