import { createFileRoute, notFound, Outlet } from "@tanstack/react-router";
import { assertLocale, isSupportedLocale } from "#sdk/locale";
import { loadDashboardTexts } from "../application/dashboard-texts";
import { RouteErrorScreen } from "../screens/error-screen";
import { LocaleRootLayout } from "../screens/locale-root-layout";
import { SupportChat } from "../screens/support-chat";

export const Route = createFileRoute("/$locale")({
  beforeLoad({ context, params, location }) {
    if (context.hostContext.kind === "invalid" || !isSupportedLocale(params.locale)) throw notFound();
    // The texts come while the guards of the page still ask. Whatever is wrong with them shows below.
    loadDashboardTexts(params.locale, location.pathname).catch(() => {});
  },
  loader: ({ params, location }) => loadDashboardTexts(assertLocale(params.locale), location.pathname),
  staleTime: Number.POSITIVE_INFINITY,
  errorComponent: RouteErrorScreen,
  component: LocaleRoot,
});

function LocaleRoot() {
  const { locale } = Route.useParams();
  const { hostContext } = Route.useRouteContext();
  return (
    <LocaleRootLayout locale={assertLocale(locale)} texts={Route.useLoaderData()}>
      <Outlet />
      {/* On the host of a fleet, its own people answer. */}
      {hostContext.kind === "platform" && <SupportChat />}
    </LocaleRootLayout>
  );
}
