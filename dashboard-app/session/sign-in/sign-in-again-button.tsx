import { useDashboardLocation, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { Button } from "#ui/foundation";
import { buildSignInRoute } from "./sign-in-route";

type SignInAgainButtonProps = { label: string };

/** For what asks for a fresh sign-in, such as signing a consignment note. */
export function SignInAgainButton({ label }: SignInAgainButtonProps) {
  const { auth } = useDashboardPlatform();
  const { href, locale } = useDashboardLocation();
  const router = useDashboardRouter();

  async function signInAgain() {
    // The sign-in page leads back here, and has a button of its own should the browser not open.
    await auth.signOut({ navigationOwnedByCaller: true }).catch(() => {});
    await router.replace(buildSignInRoute(locale, href));
    await auth.requestSignIn(locale === "de" ? "de" : "en", href).catch(() => {});
  }

  return (
    <Button size="sm" variant="secondary" onClick={signInAgain}>
      {label}
    </Button>
  );
}
