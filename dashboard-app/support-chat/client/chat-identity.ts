/** Under which name somebody writes: the kind of identity, ":" and the identity. */
export const chatIdentityKey = (kind: string, identity: string | null | undefined): string =>
  identity?.trim() ? `${kind}:${identity.trim()}` : "";

/** A member of an organization. Without an organization nobody writes. */
export const memberActorKey = (organizationId: string | null | undefined, userId: string | null | undefined): string =>
  organizationId?.trim() ? chatIdentityKey("user", userId) : "";

/** The dispatch desk, for which every dispatcher of a fleet reads and answers. */
export const dispatchActorKey = (organizationId: string | null | undefined): string =>
  organizationId?.trim() ? `${organizationId.trim()}:dispatch` : "";
