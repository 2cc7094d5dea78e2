import { Code, ConnectError } from "@connectrpc/connect";
import { DashboardApiError } from "../network/dashboard-json";

/** Somebody else has saved the same record first. */
export const isVersionConflict = (error: unknown): boolean =>
  (error instanceof ConnectError && error.code === Code.Aborted) ||
  (error instanceof DashboardApiError && error.status === 409);
