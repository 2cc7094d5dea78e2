import { buildHostedLoginUrl, type DashboardRouter, getOptionalDashboardPlatform } from "#app/runtime";
import { mayEndSession } from "#app/runtime/records";
import { clearOrderStores } from "./clear-order-stores";

type SignOutOptions = {
  locale: string;
  router: Pick<DashboardRouter, "replace">;
  /** Where a browser goes afterwards; by default the platform's own sign-in page. */
  webLoginHref?: string;
};

/**
 * Ends the session and leads to the sign-in page, whatever fails on the way: the host forgets the session in any case. Asks
 * first whether unsaved changes may go.
 */
export async function signOutDashboard({ locale, router, webLoginHref }: SignOutOptions): Promise<void> {
  if (!(await mayEndSession())) return;
  const platform = getOptionalDashboardPlatform();
  await clearOrderStores().catch(() => {});
  await platform?.auth.signOut({ navigationOwnedByCaller: true }).catch(() => {});
  const entry =
    platform?.surface === "desktop"
      ? `/${locale}/sign-in`
      : (webLoginHref ?? buildHostedLoginUrl(`/${locale}`, { app: "dashboard", locale }));
  await router.replace(entry).catch(() => {});
}
