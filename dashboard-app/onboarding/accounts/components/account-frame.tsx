/*
 * Lays out a page with a header above one centred column, into which the caller's children go. The
 * header holds the logo and a menu that takes its user from the session, so callers pass no user
 * in. From the menu one gets to the profile, the help center and support, or signs out; the locale
 * from the dashboard's location goes into both the help link and the sign-out.
 */
import { CircleUserRound } from "lucide-react";
import type { ReactNode } from "react";
import {
  buildHelpCenterUrl,
  openSupportEmail,
  useDashboardLocation,
  useDashboardRouter,
  useSession,
} from "#app/runtime";
import { signOutDashboard } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { Logo } from "#ui/media";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuGroupLabel,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "#ui/overlays";

type AccountFrameProps = { /** Another width of the column. */ className?: string; children: ReactNode };

/** Around the pages before a workspace: the logo, the user's own menu, and one column. */
export function AccountFrame({ className, children }: AccountFrameProps) {
  // `className` reaches only the column, after its own classes; the header keeps the full width.
  // The column grows to fill the height that the header leaves.
  return (
    <div className="flex min-h-dvh flex-col bg-trovela-creme">
      <header className="flex h-(--dashboard-header-height) shrink-0 items-center justify-between border-trovela-creme-dark border-b bg-white px-5">
        <Logo />
        <AccountMenu />
      </header>
      <main className={cn("mx-auto flex w-full max-w-160 flex-1 flex-col gap-6 px-4 py-10", className)}>
        {children}
      </main>
    </div>
  );
}

function AccountMenu() {
  const t = useTranslations();
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const user = useSession().data?.user;
  // Without a user, for instance while the session is still loading, the header shows the logo
  // alone. The return has to stay below the hooks, which React needs to run in the same order on
  // each render.
  if (!user) return null;
  // The name is hidden on narrow screens and the icon is hidden from screen readers, so the
  // `aria-label` is what names the button there.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={<Button variant="ghost" size="chat" />}
        aria-label={t("AccountSelect.menu.open")}
        className="max-w-60"
      >
        <CircleUserRound aria-hidden="true" className="size-5" />
        <span className="hidden truncate sm:block">{user.name}</span>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuGroup>
          <DropdownMenuGroupLabel>{t("AccountSelect.menu.account")}</DropdownMenuGroupLabel>
          <DropdownMenuItem onClick={() => router.push("/account-profile")}>
            {t("AccountSelect.menu.profileSettings")}
          </DropdownMenuItem>
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <DropdownMenuGroupLabel>{t("AccountSelect.menu.help")}</DropdownMenuGroupLabel>
          <DropdownMenuItem onClick={() => router.push(buildHelpCenterUrl(locale))}>
            {t("AccountSelect.menu.helpCenter")}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={openSupportEmail}>{t("AccountSelect.menu.support")}</DropdownMenuItem>
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => signOutDashboard({ locale, router })} className="text-destructive">
          {t("common.actions.signOut")}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
