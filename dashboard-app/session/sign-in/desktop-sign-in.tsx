import { useEffect, useState } from "react";
import { readAuthSession, useDashboardLocation, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { assertDesktopAuthLocale, PROXY_REFUSED_CODE } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { Button, Card, CardContent, CardHeader, CardTitle } from "#ui/foundation";

type DesktopSignInProps = { returnTo: string };

/** Hands the sign-in over to the system's browser and goes on when the host reports the new session. */
export function DesktopSignIn({ returnTo }: DesktopSignInProps) {
  const t = useTranslations("DesktopSignIn");
  const { auth, telemetry } = useDashboardPlatform();
  const locale = assertDesktopAuthLocale(useDashboardLocation().locale);
  const router = useDashboardRouter();
  const [state, setState] = useState<"idle" | "opening" | "error">("idle");

  useEffect(
    () =>
      auth.onSessionChanged(({ reason }) => {
        if (reason === "authenticated") router.replace(returnTo);
      }),
    [auth, router, returnTo],
  );

  // The browser gets through, and then the host cannot ask who has signed in there.
  const [isProxyRefused, setProxyRefused] = useState(false);
  useEffect(() => {
    readAuthSession().then(
      ({ error }) => setProxyRefused(error?.code === PROXY_REFUSED_CODE),
      () => {},
    );
  }, []);

  async function openBrowser() {
    setState("opening");
    try {
      await auth.requestSignIn(locale, returnTo);
      setState("idle");
    } catch (error) {
      telemetry.captureError(error, { operation: "desktop-sign-in-launch" });
      setState("error");
    }
  }

  const label = { idle: t("continue"), opening: t("opening"), error: t("retry") }[state];
  return (
    <main className="flex min-h-dvh items-center justify-center bg-trovela-creme p-6">
      <Card className="w-full max-w-md">
        <CardHeader>
          <CardTitle>
            <h1>{t("title")}</h1>
          </CardTitle>
        </CardHeader>
        <CardContent className="flex flex-col gap-4">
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
          </Button>
        </CardContent>
      </Card>
    </main>
  );
}
