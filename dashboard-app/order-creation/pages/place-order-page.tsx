/*
 * Puts the order form behind two boundaries, so that a form still loading shows a placeholder and
 * one that throws while rendering shows an alert with a reload button. The redirect path and the
 * way of confirming get their defaults here; the other props go on to the content as they came.
 */
import { Suspense } from "react";
import { ErrorBoundary } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderFormLoading } from "../components/frame/order-form-loading";
import type { SiteOrder } from "../facility-slot";
import { PERSONAL_ORDERS, PlaceOrderContent } from "./place-order-content";

type PlaceOrderPageProps = {
  postOrderRedirectPath?: string;
  confirmPresentation?: "inline" | "overlay";
  preferredFleetOrganizationId?: string | undefined;
  vehicleTypeId?: string | undefined;
  site?: SiteOrder | undefined;
};

/** The home of everybody who books transport. */
export function PlaceOrderPage({
  postOrderRedirectPath = PERSONAL_ORDERS,
  confirmPresentation = "inline",
  ...order
}: PlaceOrderPageProps) {
  const t = useTranslations("dashboardHeader.tabs");
  return (
    <ErrorBoundary fallback={<OrderFormFailed />}>
      <Suspense fallback={<OrderFormLoading />}>
        <PlaceOrderContent
          {...order}
          postOrderRedirectPath={postOrderRedirectPath}
          confirmPresentation={confirmPresentation}
          header={<h1 className="mb-4 font-semibold text-2xl tracking-tight">{t("placeOrder")}</h1>}
        />
      </Suspense>
    </ErrorBoundary>
  );
}

/**
 * Stands in for the form and its heading alike, since the heading is rendered by the content that
 * failed. The button reloads the whole page and does not just render the form again.
 */
function OrderFormFailed() {
  const t = useTranslations("dashboardPlaceOrder");
  return (
    <div role="alert" className="flex h-full min-h-60 flex-col items-center justify-center gap-4">
      <p>{t("errorLoadingOrderPage")}</p>
      <Button size="sm" onClick={() => window.location.reload()}>
        {t("reloadPage")}
      </Button>
    </div>
  );
}
