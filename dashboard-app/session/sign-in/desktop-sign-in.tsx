/*
 * Starts a sign-in in the system's browser and waits for its outcome on a separate path. The
 * button calls requestSignIn, whose result tells only whether the launch worked. The session
 * itself arrives through onSessionChanged, which then replaces this page with returnTo. A refused
 * proxy is reported apart from a failed launch, so both messages can stand at once.
 */
import { ExternalLink } from "lucide-react";
import { useEffect, useState } from "react";
import { useDashboardLocation, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { assertDesktopAuthLocale } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DashboardImage, Logo } from "#ui/media";
import { useProxyRefused } from "./use-proxy-refused";

type DesktopSignInProps = { returnTo: string };

/** Hands the sign-in over to the system's browser and goes on when the host reports the new session. */
export function DesktopSignIn({ returnTo }: DesktopSignInProps) {
  const t = useTranslations("DesktopSignIn");
  const { auth, telemetry } = useDashboardPlatform();
  const locale = assertDesktopAuthLocale(useDashboardLocation().locale);
  const router = useDashboardRouter();
  const [state, setState] = useState<"idle" | "opening" | "error">("idle");

  // The arrow function hands React whatever onSessionChanged returns as the effect's cleanup. A
  // changed returnTo subscribes anew, so the listener doesn't lead to an old address.
  useEffect(
    () =>
      auth.onSessionChanged(({ reason }) => {
        if (reason === "authenticated") router.replace(returnTo);
      }),
    [auth, router, returnTo],
  );

  // The browser gets through, and then the host cannot ask who has signed in there.
  const isProxyRefused = useProxyRefused();

  async function openBrowser() {
    setState("opening");
    try {
      // Back to idle does not mean signed in: it enables the button again, so that somebody who
      // closed the browser can open it once more.
      await auth.requestSignIn(locale, returnTo);
      setState("idle");
    } catch (error) {
      telemetry.captureError(error, { operation: "desktop-sign-in-launch" });
      setState("error");
    }
  }

  // After a failed launch the same button offers the retry, and opening clears the error message.
  const label = { idle: t("continue"), opening: t("opening"), error: t("retry") }[state];
  return (
    <main className="relative flex min-h-dvh items-center justify-center overflow-hidden bg-trovela-surface p-6">
      <DashboardImage src="/sign-in/map.svg" fill priority className="object-cover" />
      <div className="relative flex w-full max-w-104 flex-col gap-6 rounded-2xl bg-white p-10 shadow-panel">
        <Logo className="self-start" />
        <h1 className="font-semibold text-2xl">{t("title")}</h1>
        {isProxyRefused && (
          <p role="alert" className="text-destructive text-sm">
            {t("proxyRefused")}
          </p>
        )}
        {state === "error" && (
          <p role="alert" className="text-destructive text-sm">
            {t("launchFailed")}
          </p>
        )}
        <Button className="w-full" disabled={state === "opening"} onClick={openBrowser}>
          {label}
          {state !== "opening" && <ExternalLink aria-hidden="true" className="size-4" />}
        </Button>
      </div>
    </main>
  );
}
