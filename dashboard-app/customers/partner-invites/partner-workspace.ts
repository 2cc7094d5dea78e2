import { Code, ConnectError } from "@connectrpc/connect";

export type PartnerWorkspace = { id: string; name: string; type: "fleet" | "driver" };

type Organization = { id?: unknown; name?: unknown; type?: unknown };

/** The workspace that takes the partner's orders: the one at work if it can, else a fleet. */
export function choosePartnerWorkspace(
  organizations: readonly Organization[],
  activeOrganizationId: string | null | undefined,
): PartnerWorkspace | undefined {
  const carriers = organizations.flatMap(({ id, name, type }): PartnerWorkspace[] =>
    typeof id === "string" && (type === "fleet" || type === "driver")
      ? [{ id, name: typeof name === "string" ? name : "", type }]
      : [],
  );
  return (
    carriers.find(({ id }) => id === activeOrganizationId) ??
    carriers.find(({ type }) => type === "fleet") ??
    carriers[0]
  );
}

const UNUSABLE: readonly Code[] = [Code.NotFound, Code.InvalidArgument, Code.FailedPrecondition];

/** Whether a link was used, withdrawn or has run out. */
export const isUnusableInvite = (error: unknown): boolean => UNUSABLE.includes(ConnectError.from(error).code);
