import { useEffect } from "react";
import { DashboardLink, getDashboardRuntimeConfig, useDashboardPlatform } from "#app/runtime";
import { buttonVariants, cn } from "#ui/foundation";
import { DashboardImage } from "#ui/media";

/** The platform's own page for an invitation; without one, its sign-in page. */
export function hostedInvitationUrl(authOrigin: string, invitationId: string | undefined): string {
  const page = invitationId ? `invite/${encodeURIComponent(invitationId)}` : "login";
  return `${authOrigin.replace(/\/+$/, "")}/en/${page}`;
}

/** Hands an invitation over to the platform's own page for it. */
export function AcceptInviteRedirect({ invitationId }: { invitationId: string | undefined }) {
  const platform = useDashboardPlatform();
  const target = hostedInvitationUrl(getDashboardRuntimeConfig().authOrigin, invitationId);
  useEffect(() => {
    // The application's window never leaves the dashboard.
    if (platform.surface === "desktop") platform.openExternal(new URL(target)).catch(() => {});
    else window.location.replace(target);
  }, [platform, target]);
  return (
    <div className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-trovela-creme px-4" lang="en">
      {/* This address has no language, and so no texts. */}
      <DashboardImage src="/logo/trovela-logo-blue.svg" alt="Trovela" width={130} height={40} priority />
      <main className="flex w-full max-w-md flex-col items-center gap-4 rounded-2xl bg-white p-8 text-center shadow-xs">
        <h1 className="font-semibold text-2xl">Redirecting to invitation</h1>
        <p className="text-trovela-grey">We're opening the secure web invitation page.</p>
        <DashboardLink href={target} className={cn(buttonVariants({ size: "sm" }), "px-4")}>
          Continue now
        </DashboardLink>
      </main>
    </div>
  );
}
