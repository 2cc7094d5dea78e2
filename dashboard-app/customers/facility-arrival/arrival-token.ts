import { Code, ConnectError } from "@connectrpc/connect";

/** The secret of an arrival link. It stands behind the "#", so that no server between sees it. */
export function readArrivalTokenFromHash(hash: string): string {
  try {
    return decodeURIComponent(hash.replace(/^#/, "").trim());
  } catch {
    return "";
  }
}

export const isFacilityArrivalToken = (token: string): boolean => /^[\w-]{32,128}$/.test(token);

const ACCESS_CODES = [
  Code.NotFound,
  Code.PermissionDenied,
  Code.Unauthenticated,
  Code.InvalidArgument,
  Code.FailedPrecondition,
];

/** The link is no good any more; anything else is a broken connection. */
export const isArrivalAccessError = (failure: unknown): boolean =>
  failure instanceof ConnectError && ACCESS_CODES.includes(failure.code);
