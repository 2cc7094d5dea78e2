import { Code, ConnectError } from "@connectrpc/connect";

const MAX_TOKEN_LENGTH = 256;

/** Whether a text from an address can be the secret of an invitation. */
export function isFleetCustomerClaimToken(value: unknown): value is string {
  if (typeof value !== "string") return false;
  const token = value.trim();
  return token.startsWith("fcl_v1_") && token.length <= MAX_TOKEN_LENGTH;
}

/** Where a business orders from one of its fleets; without the language. */
export function carrierDashboardPath(fleetOrganizationId: string): string {
  const id = fleetOrganizationId.trim();
  return id ? `/business?carrier=${encodeURIComponent(id)}` : "/business";
}

export const claimPath = (locale: string, token: string): string => `/${locale}/claim/${encodeURIComponent(token)}`;

type Organization = { id?: unknown; type?: unknown };

/** The business that takes an invitation: the first one of the user. */
export const claimingBusinessId = (organizations: readonly Organization[]): string | undefined =>
  organizations.flatMap(({ id, type }) => (typeof id === "string" && type === "business" ? [id] : []))[0];

/** Invitations go to one verified address. */
export const isEmailMismatch = (error: unknown): boolean => ConnectError.from(error).code === Code.PermissionDenied;
