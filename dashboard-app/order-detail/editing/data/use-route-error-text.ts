/*
 * Turns an error from pricing or changing a route into a translated sentence, or undefined when
 * there is no error. The first match wins, so specific refusals are tested before the general
 * status code, and whatever is left gets a general text.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useCallback } from "react";
import { CASH_COLLECTION_STOP_LOCKED, CASH_COLLECTION_STOP_REQUIRED } from "#app/order-creation";
import { orderRefusalReason } from "#app/orders";
import { refusedFor } from "#app/runtime";
import { useTranslations } from "#ui/environment";

/** Why a route was not priced or not changed. */
export function useRouteErrorText(): (error: unknown) => string | undefined {
  const t = useTranslations("fleetDispatch.routeRevision");
  const tEdit = useTranslations("orderEdit.errors");
  const tGoods = useTranslations("goodsAllocations");
  return useCallback(
    (error) => {
      if (!error) return undefined;
      if (refusedFor(error, "GOODS_ALLOCATIONS_ROUTE_CONFLICT")) return tGoods("routeConflict");
      if (refusedFor(error, CASH_COLLECTION_STOP_REQUIRED)) return t("cashStopRequired");
      if (refusedFor(error, CASH_COLLECTION_STOP_LOCKED)) return t("cashStopLocked");
      const refusal = orderRefusalReason(error);
      if (refusal === "route_locked_by_tour") return t("onTour");
      if (refusal === "already_cancelled" || refusal === "already_completed") return tEdit("notEditable");
      // ConnectError.from wraps any thrown value, so a plain network failure can be tested here
      // too; it has another code and falls through to the general text.
      if (ConnectError.from(error).code === Code.Aborted) return t("staleError");
      return t("error");
    },
    [t, tEdit, tGoods],
  );
}
