import { ReceiptText } from "lucide-react";
import { useFleetInvoicing } from "#app/billing/invoices/access";
import { useDashboardRouter, useIsShown } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { OrderDocumentButton } from "./order-documents-section";

/** Leads from a fleet's delivered order to its invoice; nothing for members who may not write invoices. */
export function useFleetInvoiceButton(orderId: string): OrderDocumentButton | null {
  const t = useTranslations("orderSheet.documents");
  const router = useDashboardRouter();
  const isShown = useIsShown();
  const { included, enabled, canManage, isUpdating, setEnabled } = useFleetInvoicing();
  if (!canManage || !(included || enabled)) return null;

  const createInvoice = async () => {
    try {
      if (!enabled) await setEnabled(true);
    } catch {
      toast.error(t("createInvoiceFailed"));
      return;
    }
    // The drawer belongs to the page that this leaves.
    if (isShown()) await router.push(`/fleet/invoices/orders?order=${encodeURIComponent(orderId)}`);
  };
  return {
    key: "fleet-invoice",
    label: t("createInvoice"),
    icon: ReceiptText,
    description: enabled ? t("createInvoiceHint") : t("createInvoiceOptIn"),
    onClick: createInvoice,
    pending: isUpdating,
  };
}
