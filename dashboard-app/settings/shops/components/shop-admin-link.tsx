import { Check, Copy, ExternalLink } from "lucide-react";
import { useState } from "react";
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants } from "#ui/foundation";
import { toast } from "#ui/toast";

/**
 * Leads to the administration of a merchant's own shop. The desktop opens no addresses that it does not know, so there the
 * link can be copied.
 */
export function ShopAdminLink({ href, label }: { href: string; label: string }) {
  const t = useTranslations("settingsPage.shopLink");
  const { surface, clipboard } = useDashboardPlatform();
  const [isCopied, setCopied] = useState(false);
  if (surface !== "desktop") {
    return (
      <a href={href} target="_blank" rel="noreferrer" className={buttonVariants({ variant: "outline", size: "chat" })}>
        {label}
        <ExternalLink aria-hidden="true" />
      </a>
    );
  }
  return (
    <Button
      variant="outline"
      size="chat"
      title={`${label}: ${href}`}
      onClick={() =>
        clipboard.writeText(href).then(
          () => setCopied(true),
          () => toast.error(t("copyFailed")),
        )
      }
    >
      {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
      {t(isCopied ? "copied" : "copy")}
    </Button>
  );
}
