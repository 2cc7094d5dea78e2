/*
 * Tells a member that the fleet is closed to the current roles, and offers two ways on: another
 * account or signing out. The page itself only holds the text and passes `locale` down to the
 * buttons, which do the work.
 */
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, useDashboardRouter } from "#app/runtime";
import { Button } from "#ui/foundation";
import { signOutDashboard } from "../sign-in/sign-out";

/** For members of a fleet whose roles open nothing of what they asked for. */
export function FleetAccessDeniedPage({ locale }: { locale: string }) {
  return (
    <section className="mx-auto flex min-h-[calc(100dvh-10rem)] w-full max-w-3xl items-center py-8">
      <div className="w-full rounded-3xl border border-trovela-creme bg-white/80 p-6 shadow-sm backdrop-blur-sm sm:p-10">
        <div className="flex max-w-2xl flex-col gap-4">
          <p className="font-semibold text-sm text-trovela-blue uppercase tracking-[0.18em]">Fleet access</p>
          <h1 className="font-semibold text-3xl text-trovela-navy">You do not have access to this fleet workspace</h1>
          <p className="text-trovela-grey">
            Your active fleet account is signed in, but its current organization roles do not allow access to the fleet
            control centre or fleet driver dashboard.
          </p>
          <p className="text-trovela-grey">
            You can switch to another account or sign out. If you believe you should have access, ask a fleet owner or
            admin to update your organization roles.
          </p>
          <FleetAccessDeniedActions locale={locale} />
        </div>
      </div>
    </section>
  );
}

/**
 * Kept apart from the text and exported, so the two buttons can stand elsewhere too. It needs
 * nothing but the locale, which goes into both the address of the account selection and the
 * sign-out.
 */
export function FleetAccessDeniedActions({ locale }: { locale: string }) {
  // Both buttons use this router. It is handed to `signOutDashboard` because a function called
  // from a click cannot use the hook itself.
  const router = useDashboardRouter();
  return (
    <div className="mt-2 flex flex-col gap-3 sm:flex-row">
      <Button
        size="sm"
        onClick={() => router.push(buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE }))}
      >
        Switch account
      </Button>
      <Button size="sm" variant="outline" onClick={() => signOutDashboard({ locale, router })}>
        Sign out
      </Button>
    </div>
  );
}
