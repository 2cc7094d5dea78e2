import { DirectionProvider } from "@base-ui/react/direction-provider";
import { type ReactNode, useEffect } from "react";
import { createLazyClientComponent, DashboardIntlProvider, isMessageCatalog, useDashboardPlatform } from "#app/runtime";
import type { Catalog, Locale } from "#sdk/locale";
import { DesktopUpdates } from "./desktop-updates";

const AnalyticsConsent = createLazyClientComponent(async () => (await import("./analytics-consent")).AnalyticsConsent);
const PhoneChallengeFrameDialog = createLazyClientComponent(
  async () => (await import("#app/session/phone-challenge")).PhoneChallengeFrameDialog,
);
const VerificationCaptureHost = createLazyClientComponent(
  async () => (await import("#app/verification/identity/capture")).VerificationCaptureHost,
);

const RIGHT_TO_LEFT: readonly Locale[] = ["ar"];

type LocaleRootLayoutProps = { locale: Locale; messages: Catalog; children: ReactNode };

/** Around every page: its texts, and what can open over any page. */
export function LocaleRootLayout({ locale, messages, children }: LocaleRootLayoutProps) {
  if (!isMessageCatalog(messages)) throw new Error(`Invalid dashboard message catalog for locale "${locale}"`);
  const { surface, updates } = useDashboardPlatform();
  const direction = RIGHT_TO_LEFT.includes(locale) ? "rtl" : "ltr";
  useEffect(() => {
    document.documentElement.lang = locale;
    document.documentElement.dir = direction;
  }, [locale, direction]);
  return (
    <DirectionProvider direction={direction}>
      <DashboardIntlProvider locale={locale} messages={messages}>
        {children}
        {updates && <DesktopUpdates updates={updates} />}
        {surface === "web" && <AnalyticsConsent />}
        <PhoneChallengeFrameDialog />
        <VerificationCaptureHost />
      </DashboardIntlProvider>
    </DirectionProvider>
  );
}
