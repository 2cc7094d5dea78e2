/*
 * Creates the client for identity verification on first use and hands the same one to later
 * callers, all over the payments transport.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import { IdentityVerificationService } from "#sdk/gen/payments/v1/identity_verification_pb";

export type IdentityVerificationClient = Client<typeof IdentityVerificationService>;

let client: IdentityVerificationClient | undefined;

/** The one client of the page. */
export function getIdentityVerificationClient(): IdentityVerificationClient {
  client ??= createClient(IdentityVerificationService, paymentsTransport);
  return client;
}
