/*
 * Builds the requests that list, create, confirm and assign a source to the billing email contact
 * points of an organization, and picks the usable ones from the answer. Nothing is sent from here.
 * The builders take the owner from one helper and trim the texts they are given, so stray spaces
 * from a form do not reach a request.
 */
import {
  ContactPointRole,
  type ListNotificationContactPointsResponse,
  type NotificationContactPoint,
} from "#sdk/gen/communications/v1/notifications_pb";

/** The addresses of an organization itself, not of one of its members. */
const ofOrganization = (organizationId: string) => ({ organizationId: organizationId.trim(), userId: "" });
const purpose = ContactPointRole.BILLING;
const channel = "email";

export const listEmailContactPointsRequest = (organizationId: string) => ({
  ...ofOrganization(organizationId),
  channel,
  includeRevoked: false,
  purpose,
});

export const createBillingEmailContactPointRequest = (organizationId: string, address: string, locale: string) => ({
  ...ofOrganization(organizationId),
  address: address.trim(),
  purpose,
  locale: locale.trim(),
});

export const confirmContactPointChallengeRequest = (organizationId: string, challengeId: string, code: string) => ({
  ...ofOrganization(organizationId),
  challengeId: challengeId.trim(),
  code: code.trim(),
});

export const contactPointSourceRequest = (organizationId: string, id: string, source: string) => ({
  ...ofOrganization(organizationId),
  id: id.trim(),
  channel,
  address: "",
  source: source.trim(),
  purpose,
});

/**
 * Verified and not revoked must both hold. A missing response gives an empty list, so callers can
 * iterate without a check.
 */
export const verifiedContactPoints = (
  response: ListNotificationContactPointsResponse | undefined,
): NotificationContactPoint[] =>
  response?.contactPoints.filter(({ verified, revokedAt }) => verified && !revokedAt) ?? [];
