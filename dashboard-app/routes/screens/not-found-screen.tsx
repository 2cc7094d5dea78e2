/*
 * Holds two screens for addresses that match no page. The first serves addresses without a
 * language and looks at the host: on the platform's own it links to the English dashboard, on any
 * other it shows a booking portal's notice. The second sits below a language and is the same for
 * every host.
 */
import { useRouteContext } from "@tanstack/react-router";
import { DashboardLink } from "#app/runtime";
import { buttonVariants, cn } from "#ui/foundation";
import { bilingual } from "./bilingual";
import { PortalNotice } from "./error-screen";
import { resolveShellLocale } from "./shell-locale";

/**
 * Kept here in two languages. resolveShellLocale() takes the language from the first part of the
 * path if it is a supported one, and falls back on that of the document.
 */
const PORTAL_NOT_FOUND = {
  en: { title: "Booking page not found", text: "Check the address or contact your transport partner." },
  de: {
    title: "Buchungsseite nicht gefunden",
    text: "Prüfen Sie die Adresse oder wenden Sie sich an Ihren Transportpartner.",
  },
};

/** For addresses outside of every language. */
export function NotFoundScreen() {
  // Reads from the root route, the one match that does not depend on the rest of the address.
  const { hostContext } = useRouteContext({ from: "__root__" });
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-4 p-6">
      {hostContext.kind === "platform" ? (
        <>
          <h1 className="font-semibold text-2xl">Page not found</h1>
          <DashboardLink href="/en" className="underline">
            Return to the dashboard
          </DashboardLink>
        </>
      ) : (
        <PortalNotice {...bilingual(PORTAL_NOT_FOUND, resolveShellLocale())} />
      )}
    </main>
  );
}

/** For addresses in a language that lead nowhere. */
export function LocaleNotFoundPage() {
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-4 p-6 text-center">
      <p className="font-bold text-6xl text-trovela-600">404</p>
      <h1 className="font-semibold text-2xl">Page not found</h1>
      <p className="text-muted-foreground">The page you're looking for doesn't exist.</p>
      <DashboardLink href="/" className={cn(buttonVariants(), "bg-trovela-600")}>
        Go home
      </DashboardLink>
    </main>
  );
}
