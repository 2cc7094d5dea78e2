/*
 * Renders what stands in for a page that failed, at two levels. A failed route gets a full layout
 * with title, hint and retry button; a failed root gets either a notice for a fleet's customers or
 * a bare message, depending on the kind of host. The texts are held here in English and German and
 * chosen by the shell's locale, so they do not depend on translation catalogs. Retrying means
 * reloading the whole document, and both levels also hand their error to the hook that waits for
 * the platform to be back.
 */
import type { ErrorComponentProps } from "@tanstack/react-router";
import { useRouteContext } from "@tanstack/react-router";
import type { ReactNode } from "react";
import { getDashboardRuntimeConfig, isUnanswered } from "#app/runtime";
import { useProxyRefused } from "#app/session";
import { Button, Card } from "#ui/foundation";
import { bilingual } from "./bilingual";
import { resolveShellLocale } from "./shell-locale";
import { useOpenWhenBack } from "./use-open-when-back";

type ErrorScreenLayoutProps = {
  title: string;
  subtitle: string;
  /** What the user can mend himself. */
  hint?: string | false;
  /** Shown to developers only. */
  detail?: string;
  retryLabel: string;
  onRetry: () => void;
};

export function ErrorScreenLayout({ title, subtitle, hint, detail, retryLabel, onRetry }: ErrorScreenLayoutProps) {
  // The stack may reveal internals, so production drops it even when a caller passes one. An empty
  // detail is dropped in every mode.
  const showsDetail = detail && getDashboardRuntimeConfig().mode !== "production";
  return (
    <main role="alert" className="flex min-h-dvh items-center justify-center bg-trovela-creme p-6">
      <section className="flex max-w-lg flex-col items-center gap-4 text-center">
        <h1 className="font-semibold text-2xl text-trovela-navy">{title}</h1>
        <p className="text-trovela-grey">{subtitle}</p>
        {hint && <p className="text-destructive text-sm">{hint}</p>}
        {showsDetail && <pre className="max-h-60 max-w-full overflow-auto text-start text-xs">{detail}</pre>}
        <Button onClick={onRetry}>{retryLabel}</Button>
      </section>
    </main>
  );
}

/**
 * Both languages need the same keys, because the screen takes them apart by name. Title, subtitle
 * and retryLabel carry the names of the layout's props and can be spread into it.
 */
const ROUTE_ERROR = {
  en: {
    title: "Oops, something went wrong",
    subtitle: "We've been notified and are working to fix it.",
    retryLabel: "Try again",
    away: "The platform doesn't answer. Check your connection. The page opens by itself as soon as it is back.",
    proxyRefused:
      "This computer's proxy setting keeps the dashboard from the platform. It must not allow a direct connection (“DIRECT”) beside the proxy.",
  },
  de: {
    title: "Ups, etwas ist schiefgelaufen",
    subtitle: "Wir wurden informiert und arbeiten an einer Lösung.",
    retryLabel: "Erneut versuchen",
    away: "Die Plattform antwortet nicht. Prüfen Sie Ihre Verbindung. Die Seite öffnet sich von selbst, sobald sie wieder da ist.",
    proxyRefused:
      "Wegen der Proxy-Einstellung dieses Computers erreicht das Dashboard die Plattform nicht. Sie darf neben dem Proxy keine direkte Verbindung („DIRECT“) erlauben.",
  },
};

/** In place of a page that failed. */
export function RouteErrorScreen({ error }: Pick<ErrorComponentProps, "error">) {
  useOpenWhenBack(error);
  // The two special texts are taken out first, so that the rest holds just props the layout knows.
  const { away, proxyRefused, ...texts } = bilingual(ROUTE_ERROR, resolveShellLocale());
  // The subtitle must come after the spread to replace the ordinary one: an unanswered request
  // shows the text about the connection, any other error the one about being notified. The hint is
  // false unless the proxy refused, and the layout then leaves it out. A thrown value without a
  // stack, such as a plain string, is shown as text itself.
  return (
    <ErrorScreenLayout
      {...texts}
      // Nobody else has heard of an outage of this computer's line.
      subtitle={isUnanswered(error) ? away : texts.subtitle}
      hint={useProxyRefused() && proxyRefused}
      detail={String((error as Error | undefined)?.stack ?? error)}
      onRetry={() => window.location.reload()}
    />
  );
}

const PORTAL_ERROR = {
  en: {
    title: "Booking page temporarily unavailable",
    text: "Please try again later or contact your transport partner.",
  },
  de: {
    title: "Buchungsseite vorübergehend nicht verfügbar",
    text: "Bitte versuchen Sie es später erneut oder wenden Sie sich an Ihren Transportpartner.",
  },
};

/** When not even the frame around the pages could be shown. */
export function RootErrorScreen({ error }: Pick<ErrorComponentProps, "error">) {
  useOpenWhenBack(error);
  // Read from the root route's context by its id, as this screen takes the place of the root and
  // has no page route of its own to ask.
  const { hostContext } = useRouteContext({ from: "__root__" });
  // Any host other than the platform's own gets the customers' notice, which borrows only the
  // retry label from the route texts.
  if (hostContext.kind !== "platform") {
    return (
      <main role="alert" className="flex min-h-dvh items-center justify-center p-6">
        <PortalNotice {...bilingual(PORTAL_ERROR, resolveShellLocale())}>
          <Button className="mx-auto mt-3" size="sm" onClick={() => window.location.reload()}>
            {bilingual(ROUTE_ERROR, resolveShellLocale()).retryLabel}
          </Button>
        </PortalNotice>
      </main>
    );
  }
  // The platform's own host gets fixed English text without a button, which needs neither locale
  // nor shared components.
  return (
    <main role="alert" className="flex min-h-dvh flex-col items-center justify-center gap-2 p-6 text-center">
      <h1 className="font-semibold text-2xl">Dashboard unavailable</h1>
      <p>An unexpected error prevented the dashboard from loading.</p>
    </main>
  );
}

/** What a fleet's customers read when its booking page is not there. */
export function PortalNotice({ title, text, children }: { title: string; text: string; children?: ReactNode }) {
  return (
    <Card className="flex max-w-lg flex-col gap-2 p-6 text-center">
      <h1 className="font-semibold text-xl">{title}</h1>
      <p>{text}</p>
      {children}
    </Card>
  );
}
