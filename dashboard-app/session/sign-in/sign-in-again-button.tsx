import { useDashboardLocation, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { Button } from "#ui/foundation";
import { buildSignInRoute } from "./sign-in-route";

/** For what asks for a fresh sign-in, such as signing a consignment note. It leads back to the open page. */
export function useSignInAgain(): () => Promise<void> {
  const { auth } = useDashboardPlatform();
  const { href, locale } = useDashboardLocation();
  const router = useDashboardRouter();

  return async () => {
    // The sign-in page leads back here, and has a button of its own should the browser not open.
    await auth.signOut({ navigationOwnedByCaller: true }).catch(() => {});
    await router.replace(buildSignInRoute(locale, href));
    await auth.requestSignIn(locale === "de" ? "de" : "en", href).catch(() => {});
  };
}

export function SignInAgainButton({ label }: { label: string }) {
  return (
    <Button size="sm" variant="secondary" onClick={useSignInAgain()}>
      {label}
    </Button>
  );
}
