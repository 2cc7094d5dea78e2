/*
 * Tells somebody who followed a verification link whether it worked. If the link brought no error,
 * or the session's user is verified anyway, the page offers the way onward; otherwise it offers a
 * new mail to that user's address. The new link returns to this same page, so the outcome is
 * judged here again.
 */
import { authClient, DashboardLink, isInternalHref, useDashboardLocation, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, Spinner } from "#ui/foundation";
import { Logo } from "#ui/media";

type EmailVerifiedPageProps = {
  /**
   * Followed only if `isInternalHref` accepts it; otherwise the button leads to the onboarding in
   * the current language.
   */
  next?: string | undefined;
  /** Why the link did not count. */
  error?: string | undefined;
};

/** Where the link in the mail that verifies an address leads. */
export function EmailVerifiedPage({ next, error }: EmailVerifiedPageProps) {
  const { locale } = useDashboardLocation();
  // Undefined without a session, in which case the missing `error` alone can make the page say
  // that the address is verified.
  const user = useSession().data?.user;
  // A link that was followed twice has done its work.
  const isVerified = !error || user?.emailVerified;
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-trovela-creme px-4">
      <Logo />
      <div className="flex w-full max-w-md flex-col items-center gap-4 rounded-2xl bg-white p-8 text-center shadow-xs">
        {isVerified ? (
          <>
            <h1 className="font-semibold text-xl">Email verified</h1>
            <p className="text-trovela-grey">You can continue your setup now.</p>
            <DashboardLink href={isInternalHref(next) ?? `/${locale}/onboarding`} className={buttonVariants()}>
              Continue
            </DashboardLink>
          </>
        ) : (
          user && <NewLink email={user.email} />
        )}
      </div>
    </main>
  );
}

/** Says that the link was too old, and sends another one that leads here again. */
function NewLink({ email }: { email: string }) {
  const t = useTranslations("emailVerification");
  const { mutate, isPending, isSuccess, isError } = useChange({
    async send(address: string) {
      // Starting from the current URL keeps the rest of the query, so a `next` in it survives the
      // detour through the mail.
      const callback = new URL(window.location.href);
      // Left in, the old error would come back with the new link and make a success look like a
      // failure.
      callback.searchParams.delete("error");
      const { error } = await authClient.sendVerificationEmail({ email: address, callbackURL: callback.href });
      // The client hands its error back as a value; without this throw `send` would resolve as if
      // the mail had gone out.
      if (error) throw error;
    },
    ifUnanswered: "again",
  });
  return (
    <>
      <h1 className="font-semibold text-xl">{t("title")}</h1>
      <p className="text-trovela-grey">{t("description", { email })}</p>
      <Button disabled={isPending} onClick={() => mutate(email)}>
        {isPending && <Spinner />}
        {t("send")}
      </Button>
      <p role="status" className="text-sm text-trovela-grey empty:hidden">
        {isSuccess && t("sent", { email })}
      </p>
      <p role="alert" className="text-destructive text-sm empty:hidden">
        {isError && t("failed")}
      </p>
    </>
  );
}
