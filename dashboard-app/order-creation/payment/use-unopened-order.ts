import { useEffect } from "react";
import { useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useOrderDraftStore } from "../state/order-draft-store";

const UNOPENED_TOAST = "unopened-order";

/** Speaks of an order that was placed just before the window ended: its form is empty, and its page never opened. */
export function useUnopenedOrder(contextKey: string): void {
  const t = useTranslations("dashboardOrderConfirm");
  const router = useDashboardRouter();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is placed while the form is open opens by itself
  useEffect(() => {
    const { unopened, noteOrderOpened } = useOrderDraftStore.getState();
    const href = unopened?.[contextKey];
    if (!href) return;
    noteOrderOpened(contextKey);
    const open = () => {
      toast.dismiss(UNOPENED_TOAST);
      void router.push(href);
    };
    toast.success(t("submitSuccess"), {
      id: UNOPENED_TOAST,
      // Stays until somebody has seen it.
      duration: 0,
      actionProps: { children: t("externalTourExistsOpen"), onClick: open },
    });
  }, [contextKey]);
}
