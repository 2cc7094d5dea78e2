import { useEffect, useRef } from "react";
import { buildReferralUrl, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { DEFAULT_LOCALE } from "#sdk/locale";
import { Spinner } from "#ui/foundation";
import { capturePendingReferral } from "./pending-referral";

type ReferralLandingPageProps = { code: string; programKey?: string | undefined };

/** Forwards somebody's recommendation to the public page that explains it. */
export function ReferralLandingPage({ code, programKey }: ReferralLandingPageProps) {
  const { auth, surface } = useDashboardPlatform();
  const router = useDashboardRouter();
  const hasBegun = useRef(false);

  useEffect(() => {
    const trimmed = code.trim();
    if (!trimmed || hasBegun.current) return;
    hasBegun.current = true;
    const referral = { code: trimmed, ...(programKey && { programKey }) };
    const forward = async () => {
      // Who has an account was not brought here by this recommendation.
      if (!(await auth.getUser().catch(() => null))) capturePendingReferral(referral);
      await router.replace(buildReferralUrl({ locale: DEFAULT_LOCALE, ...referral })).catch(() => {});
      // The page opened in the browser; the application goes on with its own start.
      if (surface === "desktop") await router.replace(`/${DEFAULT_LOCALE}`);
    };
    forward();
  }, [auth, surface, router, code, programKey]);

  return (
    <div aria-hidden="true" className="flex min-h-dvh items-center justify-center bg-trovela-navy text-white">
      <Spinner />
    </div>
  );
}
