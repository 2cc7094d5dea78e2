/*
 * Renders the help menu of a single order around a trigger element that the caller supplies.
 * Reporting an issue is left to the caller through `onReportIssue`, while contacting support is
 * handled here: in the chat widget where the platform has one, by email otherwise. The entries for
 * reporting and for viewing the order appear only when the props allow them, and the help centre
 * is always offered.
 */
import { BookOpen, Mail, MessageCircle, Package, TriangleAlert } from "lucide-react";
import type { ReactElement } from "react";
import { buildHelpCenterUrl, DashboardLink, openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";
import { SUPPORT_EMAIL } from "#sdk/addresses";
import { useLocale, useTranslations } from "#ui/environment";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "#ui/overlays";
import { toast } from "#ui/toast";

export type OrderHelpMenuProps = {
  orderId: string;
  /** Pickup and drop-off. */
  orderLabel?: string | undefined;
  /**
   * Already translated by the caller; it is passed on to the chat as it is.
   */
  orderStatusLabel: string;
  canReportIssue: boolean;
  onReportIssue: () => void;
  helpCenterCollection: string;
  /**
   * Without it the menu has no entry for viewing the order, for instance where the order is
   * already on screen.
   */
  viewOrderHref?: string | undefined;
  align?: "start" | "end";
  /** Opens the menu. */
  children: ReactElement;
};

/** Everything that helps with one order. */
export function OrderHelpMenu({
  orderId,
  orderLabel = "",
  orderStatusLabel,
  canReportIssue,
  onReportIssue,
  helpCenterCollection,
  viewOrderHref,
  align = "end",
  children,
}: OrderHelpMenuProps) {
  const t = useTranslations("helpSupport");
  const locale = useLocale();
  // The same capability decides the icon, the label and the action of the support entry, so the
  // three have to be changed together.
  const { capabilities } = useDashboardPlatform();

  function askSupport(): void {
    if (capabilities.supportChat) {
      // Gives the chat the order it is about, so the user need not name it. Without a label an
      // empty string is sent.
      openSupportWidget({ orderContext: { orderId, label: orderLabel, statusLabel: orderStatusLabel } });
      return;
    }
    // Opening the mail program can fail; the toast then shows the address, so that the user can
    // still write by hand.
    openSupportEmail().catch(() => toast.error(t("caseSheet.emailLaunchFailed", { email: SUPPORT_EMAIL })));
  }

  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={children} />
      <DropdownMenuContent align={align} className="w-72">
        <div className="px-3 py-2">
          <p className="font-semibold text-sm">{t("orderHelpMenuTitle")}</p>
          {orderLabel && <p className="truncate text-trovela-grey text-xs">{orderLabel}</p>}
        </div>
        <DropdownMenuSeparator />
        {canReportIssue && (
          <DropdownMenuItem onClick={onReportIssue}>
            <TriangleAlert aria-hidden="true" />
            {t("orderHelpReportIssue")}
          </DropdownMenuItem>
        )}
        <DropdownMenuItem onClick={askSupport}>
          {capabilities.supportChat ? <MessageCircle aria-hidden="true" /> : <Mail aria-hidden="true" />}
          {t(capabilities.supportChat ? "orderHelpChat" : "emailSupport")}
        </DropdownMenuItem>
        {viewOrderHref && (
          <DropdownMenuItem render={<DashboardLink href={viewOrderHref} />}>
            <Package aria-hidden="true" />
            {t("orderHelpViewOrder")}
          </DropdownMenuItem>
        )}
        <DropdownMenuItem
          aria-label={t("helpCenter")}
          render={
            <DashboardLink
              href={buildHelpCenterUrl(locale, helpCenterCollection)}
              target="_blank"
              rel="noopener noreferrer"
            />
          }
        >
          <BookOpen aria-hidden="true" />
          {t("helpCenter")}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
