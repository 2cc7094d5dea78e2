import { SUPPORT_EMAIL } from "#sdk/addresses";
import { getOptionalDashboardPlatform } from "../platform/platform-registry";

/** Begins a mail to the support team in the user's mail program. */
export async function openSupportEmail(): Promise<void> {
  await getOptionalDashboardPlatform()?.openExternal(new URL(`mailto:${SUPPORT_EMAIL}`));
}
