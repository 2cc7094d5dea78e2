import { DashboardLink, isInternalHref, useDashboardLocation } from "#app/runtime";
import { buttonVariants } from "#ui/foundation";
import { Logo } from "#ui/media";

/** Where the link in the mail that verifies an address leads. */
export function EmailVerifiedPage({ next }: { next: string | undefined }) {
  const { locale } = useDashboardLocation();
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-trovela-creme px-4">
      <Logo />
      <div className="flex w-full max-w-md flex-col items-center gap-4 rounded-2xl bg-white p-8 text-center shadow-xs">
        <h1 className="font-semibold text-xl">Email verified</h1>
        <p className="text-trovela-grey">You can continue your setup now.</p>
        <DashboardLink href={isInternalHref(next) ?? `/${locale}/onboarding`} className={buttonVariants()}>
          Continue
        </DashboardLink>
      </div>
    </main>
  );
}
