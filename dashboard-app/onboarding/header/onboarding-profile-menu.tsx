/*
 * Renders the help menu and the sign-out button in the header of a registration. Ways off the page
 * run through one helper that disables both controls until the navigation has settled, so a second
 * click can't start another one. Support doesn't go through it, because the user stays where he
 * is.
 */
import { CircleHelp, LogOut } from "lucide-react";
import { useState } from "react";
import {
  ACCOUNT_SELECT_MANUAL_MODE,
  buildAccountSelectPath,
  buildHostedLoginUrl,
  openSupportEmail,
  useDashboardLocation,
  useDashboardPlatform,
  useDashboardRouter,
} from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";
import { signOutDashboard } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "#ui/overlays";

/** Help and the way out, for somebody who registers and has no workspace's header yet. */
export function OnboardingProfileMenu({ disabled = false }: { disabled?: boolean }) {
  const t = useTranslations();
  const { locale, searchParams } = useDashboardLocation();
  const { capabilities } = useDashboardPlatform();
  const router = useDashboardRouter();
  const [isLeaving, setLeaving] = useState(false);
  // The caller's lock and the component's own are joined here, so the end of a navigation can't
  // unlock the menu while the caller is still busy.
  const isDisabled = disabled || isLeaving;

  // Takes a function and not a promise, so that the lock is set before the navigation starts.
  async function leave(navigation: () => Promise<void>): Promise<void> {
    setLeaving(true);
    // A failed navigation is swallowed, so the line below runs either way; otherwise the user
    // would be stuck with disabled controls.
    await navigation().catch(() => {});
    setLeaving(false);
  }
  // Returns the router's promise and sets no lock itself; the menu item wraps it in `leave`, which
  // waits for that promise.
  const switchWorkspace = () => {
    // Carried along so that the target of the registration isn't lost on the account selection;
    // null when the address has none.
    const returnTo = searchParams.get("returnTo");
    return router.push(buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE, returnTo }));
  };
  // Shared by the menu item and the icon button, so both lock the controls in the same way.
  const signOut = () =>
    leave(() =>
      signOutDashboard({ locale, router, webLoginHref: buildHostedLoginUrl(null, { app: "dashboard", locale }) }),
    );

  // Narrow screens get the workspace switch as a menu item and lose the separate sign-out button,
  // while wider ones show it the other way round. Signing out stays in the menu at every width.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={<Button variant="ghost" size="sm" />}
          aria-label={t("AccountSelect.menu.open")}
          disabled={isDisabled}
        >
          <CircleHelp aria-hidden="true" className="size-5" />
          <span className="hidden sm:block">{t("AccountSelect.menu.help")}</span>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onClick={() => (capabilities.supportChat ? openSupportWidget() : openSupportEmail())}>
            {t("AccountSelect.menu.support")}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => leave(() => router.push(`/${locale}/account-profile`))}>
            {t("AccountSelect.menu.profileSettings")}
          </DropdownMenuItem>
          <DropdownMenuItem className="sm:hidden" onClick={() => leave(switchWorkspace)}>
            {t("profileScreen.switchWorkspace")}
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={signOut} className="text-destructive">
            {t("common.actions.signOut")}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <Button
        variant="ghost"
        size="icon"
        aria-label={t("common.actions.signOut")}
        disabled={isDisabled}
        onClick={signOut}
        className="hidden sm:inline-flex"
      >
        <LogOut aria-hidden="true" className="size-5" />
      </Button>
    </>
  );
}
