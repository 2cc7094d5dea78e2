import { useEffect, useRef } from "react";
import { FleetInvoicingSettingsPage } from "#app/billing/invoices/pages";
import { useDashboardLocation } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";

const ISSUER = "document-issuer";

/** How the fleet writes its invoices. Links can lead to what they say of the issuer. */
export function InvoiceSettingsSection() {
  const t = useTranslations("fleetInvoices.list");
  const content = useRef<HTMLDivElement>(null);
  const isForIssuer = useDashboardLocation().hash.replace("#", "") === ISSUER;

  useEffect(() => {
    if (!isForIssuer || !content.current) return;
    // It comes with the fleet's settings, which may still be on their way.
    const observer = new MutationObserver(show);
    function show() {
      const issuer = document.getElementById(ISSUER);
      if (!issuer) return;
      issuer.scrollIntoView({ block: "start" });
      observer.disconnect();
    }
    observer.observe(content.current, { childList: true, subtree: true });
    show();
    return () => observer.disconnect();
  }, [isForIssuer]);

  return (
    <div ref={content}>
      <FleetTabHeader title={t("settings")} />
      <FleetInvoicingSettingsPage />
    </div>
  );
}
