import { useDashboardLocation, useDashboardPlatform } from "#app/runtime";
import { Button } from "#ui/foundation";

type SignInAgainButtonProps = { label: string };

/** For what asks for a fresh sign-in, such as signing a consignment note. */
export function SignInAgainButton({ label }: SignInAgainButtonProps) {
  const { auth } = useDashboardPlatform();
  const { href, locale } = useDashboardLocation();

  async function signInAgain() {
    await auth.signOut({ navigationOwnedByCaller: true });
    await auth.requestSignIn(locale === "de" ? "de" : "en", href);
  }

  return (
    <Button size="sm" variant="secondary" onClick={signInAgain}>
      {label}
    </Button>
  );
}
