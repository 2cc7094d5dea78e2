/*
 * Builds the requests to list, verify, confirm and revoke the addresses that receive an
 * organization's invoices, and picks the usable ones from a listing. The builders trim their text
 * arguments and send nothing themselves; the caller passes the result to a client.
 */
import { create } from "@bufbuild/protobuf";
import {
  ConfirmNotificationContactPointVerificationRequestSchema,
  ContactPointRole,
  ListNotificationContactPointsRequestSchema,
  type ListNotificationContactPointsResponse,
  type NotificationContactPoint,
  RequestNotificationContactPointVerificationRequestSchema,
  RevokeNotificationContactPointRequestSchema,
} from "#sdk/gen/communications/v1/notifications_pb";

// The addresses belong to the organization, whoever enters them: no request names a user.
const purpose = ContactPointRole.BILLING;
/**
 * Shared by the listing and the revocation, so both address the same kind of contact point.
 */
const channel = "email";

/** Where an organization's invoices go. */
export const listEmailContactPointsRequest = (organizationId: string) =>
  create(ListNotificationContactPointsRequestSchema, { organizationId: organizationId.trim(), channel, purpose });

/**
 * Asks for a verification of the address. The challenge this starts is answered through
 * `confirmContactPointChallengeRequest`, with its id and the code.
 */
export const createBillingEmailContactPointRequest = (organizationId: string, address: string, locale: string) =>
  create(RequestNotificationContactPointVerificationRequestSchema, {
    organizationId: organizationId.trim(),
    address: address.trim(),
    locale: locale.trim(),
    purpose,
  });

export const confirmContactPointChallengeRequest = (organizationId: string, challengeId: string, code: string) =>
  create(ConfirmNotificationContactPointVerificationRequestSchema, {
    organizationId: organizationId.trim(),
    challengeId: challengeId.trim(),
    code: code.trim(),
  });

/**
 * Builds a revocation, whatever the name suggests: sending it withdraws the contact point for this
 * channel and purpose.
 */
export const contactPointSourceRequest = (organizationId: string, contactPointId: string, source: string) =>
  create(RevokeNotificationContactPointRequestSchema, {
    organizationId: organizationId.trim(),
    id: contactPointId.trim(),
    source: source.trim(),
    channel,
    purpose,
  });

/**
 * An address counts only while it is verified and has no revocation time. A missing response gives
 * an empty list, so callers need no check of their own.
 */
export const verifiedContactPoints = (
  response: Pick<ListNotificationContactPointsResponse, "contactPoints"> | null | undefined,
): NotificationContactPoint[] =>
  response?.contactPoints.filter(({ verified, revokedAt }) => verified && !revokedAt) ?? [];
