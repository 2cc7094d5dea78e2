/*
 * Shows a small consent card until the visitor accepts or rejects, and then hides it. Whether it
 * opens is settled once, when the component mounts; after that only a click on one of the two
 * buttons changes it. Both go through the same function, which stores the answer as a cookie and
 * closes the card.
 */
import { useState } from "react";
import { getDashboardRuntimeConfig, writeConsentCookie } from "#app/runtime";
import { readAnalyticsConsent } from "#app/runtime/analytics";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

/** Asks once whether we may count what is used. */
export function AnalyticsConsent() {
  const t = useTranslations("analyticsConsent");
  // The initializer runs on the first render only. Without a PostHog key there is nothing to
  // consent to, so the card stays shut even if no answer is stored.
  const [isOpen, setOpen] = useState(() => Boolean(getDashboardRuntimeConfig().posthogKey) && !readAnalyticsConsent());
  if (!isOpen) return null;

  function choose(choice: "accepted" | "rejected"): void {
    writeConsentCookie(choice);
    setOpen(false);
  }
  return (
    <section
      aria-label={t("title")}
      className="fixed start-4 bottom-4 z-50 flex max-w-sm flex-col gap-3 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm shadow-lg"
    >
      <h2 className="font-semibold">{t("title")}</h2>
      <p>{t("body")}</p>
      <div className="flex gap-2">
        <Button variant="outline" size="chat" onClick={() => choose("accepted")}>
          {t("accept")}
        </Button>
        <Button variant="outline" size="chat" onClick={() => choose("rejected")}>
          {t("reject")}
        </Button>
      </div>
    </section>
  );
}
