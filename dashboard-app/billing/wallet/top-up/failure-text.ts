import { ConnectError } from "@connectrpc/connect";

/** What a failure says to people, without the code that services put before it; empty when it says nothing. */
export function failureText(error: unknown): string {
  if (error instanceof ConnectError) return error.rawMessage.trim();
  return error instanceof Error ? error.message.trim() : "";
}
