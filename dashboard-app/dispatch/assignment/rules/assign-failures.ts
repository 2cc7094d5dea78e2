import { Code, ConnectError } from "@connectrpc/connect";

/** What to say when the platform found no driver; a key of `fleetDispatch`. */
export function assignErrorToastKey(error: unknown) {
  const { code, message } = ConnectError.from(error);
  if (code === Code.Aborted) return "toast.staleOrder";
  return message.includes("NO_DRIVERS_AVAILABLE") ? "toast.noDriversAvailable" : "toast.assignError";
}
