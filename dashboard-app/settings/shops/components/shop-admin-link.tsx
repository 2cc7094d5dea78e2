/*
 * Renders one link to a shop's administration in the form that the surface allows: an anchor that
 * opens a new tab, or on the desktop a button that copies the address. One text serves as label,
 * accessible name and tooltip, so the three cannot drift apart.
 */
import { Check, Copy, ExternalLink } from "lucide-react";
import { useState } from "react";
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { Tooltip, TooltipContent, TooltipTrigger } from "#ui/overlays";
import { toast } from "#ui/toast";

type ShopAdminLinkProps = {
  href: string;
  label: string;
  /** A sign alone, whose words come with the pointer. */
  isSign?: boolean;
};

/**
 * Leads to the administration of a merchant's own shop. The desktop opens no addresses that it does not know, so there the
 * link can be copied.
 */
export function ShopAdminLink({ href, label, isSign = false }: ShopAdminLinkProps) {
  const t = useTranslations("settingsPage.shopLink");
  const { surface, clipboard } = useDashboardPlatform();
  // Set only once the clipboard has accepted the address. A failed write keeps the copy sign and
  // raises a toast instead.
  const [isCopied, setCopied] = useState(false);
  const isDesktop = surface === "desktop";
  // On the desktop the words name the act of copying, not the destination. The given label then
  // appears only in the title of the wide button.
  const text = isDesktop ? t(isCopied ? "copied" : "copy") : label;
  const CopySign = isCopied ? Check : Copy;
  // Makes the button a narrow square without side padding, also where the button has a padding
  // rule for a contained svg.
  const look = isSign ? "w-9 px-0 has-[>svg]:px-0" : undefined;

  // Both forms carry an aria-label, because in the sign form the icon is hidden from screen
  // readers and no words are rendered.
  const control = isDesktop ? (
    <Button
      variant="outline"
      size="chat"
      className={look}
      aria-label={text}
      title={isSign ? undefined : `${label}: ${href}`}
      onClick={() =>
        clipboard.writeText(href).then(
          () => setCopied(true),
          () => toast.error(t("copyFailed")),
        )
      }
    >
      <CopySign aria-hidden="true" />
      {!isSign && text}
    </Button>
  ) : (
    <a
      href={href}
      target="_blank"
      rel="noreferrer"
      aria-label={text}
      className={cn(buttonVariants({ variant: "outline", size: "chat" }), look)}
    >
      {!isSign && text}
      <ExternalLink aria-hidden="true" />
    </a>
  );
  // The wide form shows its words already, so only the sign is wrapped in a tooltip.
  if (!isSign) return control;
  return (
    <Tooltip>
      <TooltipTrigger render={control} />
      <TooltipContent>{text}</TooltipContent>
    </Tooltip>
  );
}
