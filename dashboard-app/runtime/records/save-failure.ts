import { Code, ConnectError } from "@connectrpc/connect";
import { DashboardApiError } from "../network/dashboard-json";

/** Somebody else has saved the same record first. */
export const isVersionConflict = (error: unknown): boolean =>
  (error instanceof ConnectError && error.code === Code.Aborted) ||
  (error instanceof DashboardApiError && error.status === 409);

/** What the platform says about a refusal, else the screen's own words. */
export const refusalText = (error: unknown, fallback: string): string =>
  (error instanceof ConnectError && error.code !== Code.Unknown && error.rawMessage.trim()) || fallback;
