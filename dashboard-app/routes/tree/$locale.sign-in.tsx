/*
 * Looks up the session before showing the sign-in screen and leads a signed-in user straight on to
 * where he wanted to go.
 */
import { createFileRoute } from "@tanstack/react-router";
import { DesktopSignIn } from "#app/session";
import { guardedBy, leadTo, lookUpSession } from "../guards";
import { returnSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/sign-in")({
  beforeLoad: guardedBy(async (input) => {
    // The page may have loaded anew for its new user.
    if (await lookUpSession(input)) leadTo(returnSearch(input.search).returnTo ?? `/${input.locale}`);
  }),
  component: SignInPage,
});

function SignInPage() {
  const { locale } = Route.useParams();
  // The same fallback as in the guard: without returnTo, the start page of the locale, such as
  // /de.
  const { returnTo = `/${locale}` } = useSearchValues(returnSearch);
  return <DesktopSignIn returnTo={returnTo} />;
}
