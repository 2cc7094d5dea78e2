import type { DesktopAuthOperationName } from "#sdk/auth";
import type { SessionIdentity, SessionTransitionReason } from "#sdk/bridge";

/** Operations after which somebody else may be signed in, or the same person for another organization. */
const reasons = {
  "organization.acceptInvitation": "organization-switched",
  "organization.create": "organization-switched",
  "organization.removeMember": "organization-switched",
  "password.change": "authenticated",
  "user.delete": "signed-out",
} as const satisfies Partial<Record<DesktopAuthOperationName, SessionTransitionReason>>;

export type SessionChangingOperation = keyof typeof reasons;

export function canChangeSession(operation: DesktopAuthOperationName): operation is SessionChangingOperation {
  return Object.hasOwn(reasons, operation);
}

export function transitionReason(operation: SessionChangingOperation): SessionTransitionReason {
  return reasons[operation];
}

/** Whether a successful operation has changed the session. A new password ends sessions elsewhere, so it always has. */
export function hasChangedSession(
  operation: SessionChangingOperation,
  before: SessionIdentity | null,
  after: SessionIdentity | null,
): boolean {
  if (operation === "password.change") return true;
  // A deletion may still wait for the click in a mail.
  if (operation === "user.delete") return after === null;
  return !isSameIdentity(before, after);
}

/** Both are known and equal. */
export function isSameIdentity(before: SessionIdentity | null, after: SessionIdentity | null): boolean {
  return (
    before !== null &&
    after !== null &&
    before.subject === after.subject &&
    before.organizationId === after.organizationId &&
    before.supportContextOrganizationId === after.supportContextOrganizationId
  );
}
