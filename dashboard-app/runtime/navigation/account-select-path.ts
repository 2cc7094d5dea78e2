import { isInternalHref } from "./internal-href";

export const ACCOUNT_SELECT_MANUAL_MODE = "select";
export const isManualAccountSelectMode = (mode: unknown): boolean => mode === ACCOUNT_SELECT_MANUAL_MODE;

const MAX_RETURN_TO_LENGTH = 2048;

/** An organization's id from an address, if it can be one. */
export function parseOrganizationIdParam(value: unknown): string | null {
  return typeof value === "string" && /^[\w-]{1,128}$/.test(value) ? value : null;
}

/** Where the account selection leads back to, if that is a page of the dashboard. */
export function sanitizeAccountReturnTo(value: unknown): string | null {
  if (typeof value !== "string" || value.length > MAX_RETURN_TO_LENGTH) return null;
  return isInternalHref(value);
}

type AccountSelectAddress = {
  locale?: string;
  /** `select` lets the user choose; otherwise the page may choose by itself. */
  mode?: string;
  organizationId?: string | null;
  returnTo?: string | null;
  type?: string | null;
};

/** The address of the page on which a user chooses a workspace. */
export function buildAccountSelectPath({
  locale,
  mode = "auto",
  organizationId,
  returnTo,
  type,
}: AccountSelectAddress = {}): string {
  const query = new URLSearchParams();
  if (isManualAccountSelectMode(mode)) query.set("mode", mode);
  if (organizationId !== undefined && organizationId !== null) {
    if (!parseOrganizationIdParam(organizationId)) throw new Error("Organization ID is invalid");
    query.set("organizationId", organizationId);
  }
  const safeReturnTo = sanitizeAccountReturnTo(returnTo);
  if (safeReturnTo) query.set("returnTo", safeReturnTo);
  if (type) query.set("type", type);
  return `${locale ? `/${locale}` : ""}/account-select${query.size > 0 ? `?${query}` : ""}`;
}
