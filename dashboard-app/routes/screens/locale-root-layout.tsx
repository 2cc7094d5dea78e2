/*
 * Wraps every page in its text direction, its messages and the page frame, and mounts beside it
 * the dialogs that can open anywhere. What the platform offers decides on two of them: update
 * notices appear only where it supplies `updates`, and the consent dialog only on the web surface.
 * The early messages must be there at once, while the late ones are fetched after the first paint.
 */
import { DirectionProvider } from "@base-ui/react/direction-provider";
import { type ReactNode, useEffect } from "react";
import {
  createLazyClientComponent,
  DashboardIntlProvider,
  type DashboardTexts,
  isMessageCatalog,
  useDashboardPlatform,
  whenPainted,
} from "#app/runtime";
import { PageFrame } from "#app/runtime/records";
import type { Locale } from "#sdk/locale";
import { DesktopUpdates } from "./desktop-updates";

const AnalyticsConsent = createLazyClientComponent(async () => (await import("./analytics-consent")).AnalyticsConsent, {
  isBehind: true,
});
const PhoneChallengeFrameDialog = createLazyClientComponent(
  async () => (await import("#app/session/phone-challenge")).PhoneChallengeFrameDialog,
);
const VerificationCaptureHost = createLazyClientComponent(
  async () => (await import("#app/verification/identity/capture")).VerificationCaptureHost,
  { isBehind: true },
);

const RIGHT_TO_LEFT: readonly Locale[] = ["ar"];

type LocaleRootLayoutProps = { locale: Locale; texts: DashboardTexts; children: ReactNode };

/** Around every page: its texts, and what can open over any page. */
export function LocaleRootLayout({ locale, texts: { messages, late }, children }: LocaleRootLayoutProps) {
  // Stops here instead of drawing pages with unusable texts; past this line the type of `messages`
  // is narrowed as well.
  if (!isMessageCatalog(messages)) throw new Error(`Invalid dashboard message catalog for locale "${locale}"`);
  const { surface, updates } = useDashboardPlatform();
  const direction = RIGHT_TO_LEFT.includes(locale) ? "rtl" : "ltr";
  // The html element lies outside what this component renders, so it is set by an effect.
  // DirectionProvider only informs the Base UI components and does not set `dir` itself.
  useEffect(() => {
    document.documentElement.lang = locale;
    document.documentElement.dir = direction;
  }, [locale, direction]);
  useEffect(() => {
    // `load` is passed as a bare function and called without `this`, so it must not rely on it.
    // Without `late`, `then` receives undefined and nothing happens.
    whenPainted().then(late?.load);
  }, [late]);
  return (
    <DirectionProvider direction={direction}>
      <DashboardIntlProvider locale={locale} messages={messages} late={late}>
        <PageFrame>
          {children}
          {updates && <DesktopUpdates updates={updates} />}
          {surface === "web" && <AnalyticsConsent />}
          <PhoneChallengeFrameDialog />
          <VerificationCaptureHost />
        </PageFrame>
      </DashboardIntlProvider>
    </DirectionProvider>
  );
}
