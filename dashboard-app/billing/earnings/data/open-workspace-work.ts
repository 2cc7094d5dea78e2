import type { CallOptions } from "@connectrpc/connect";
import { getDashboardPlatform, readAuthSession, sessionEpochCallOptions } from "#app/runtime";

/**
 * Begins work of several calls for the active organization, which must be the expected one. The options end it when somebody
 * signs out or changes the organization meanwhile.
 */
export async function openWorkspaceWork(
  expectedOrganizationId = "",
): Promise<{ organizationId: string; options: CallOptions }> {
  const organizationId = (await readAuthSession()).data?.session.activeOrganizationId;
  if (!organizationId) throw new Error("Active organization required");
  if (expectedOrganizationId && expectedOrganizationId !== organizationId) throw new Error("Workspace changed");
  const epoch = await getDashboardPlatform().storage.captureSessionEpoch?.();
  return { organizationId, options: sessionEpochCallOptions(epoch) ?? {} };
}
