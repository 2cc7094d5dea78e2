import { Code, ConnectError } from "@connectrpc/connect";
import { refusedFor } from "#app/runtime";

/** What to say when the platform found no driver; a key of `fleetDispatch`. */
export function assignErrorToastKey(error: unknown) {
  if (ConnectError.from(error).code === Code.Aborted) return "toast.staleOrder";
  return refusedFor(error, "NO_DRIVERS_AVAILABLE") ? "toast.noDriversAvailable" : "toast.assignError";
}
