import { createFileRoute } from "@tanstack/react-router";
import { DesktopSignIn } from "#app/session";
import { returnSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/sign-in")({ component: SignInPage });

function SignInPage() {
  const { locale } = Route.useParams();
  const { returnTo = `/${locale}` } = useSearchValues(returnSearch);
  return <DesktopSignIn returnTo={returnTo} />;
}
