/*
 * Lets the user change the stops of a placed order and apply them at the previewed price. The form
 * is mounted just while the dialog is open, so a reopened dialog begins again from the order. The
 * useRouteRevision hook holds the edited route, RouteFields displays and changes it, and the form
 * adds the buttons and the closing.
 */
import { Route } from "lucide-react";
import { useUnsavedChanges } from "#app/runtime/records";
import type { Order, OrderRouteProgress, RouteRevisionActor } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogClose, DialogContent, DialogFooter, DialogTitle } from "#ui/overlays";
import { useRouteRevision } from "../data/use-route-revision";
import { RouteFields } from "./route-fields";

type RouteRevisionFormProps = {
  order: Order;
  actor?: RouteRevisionActor;
  routeProgress: OrderRouteProgress | undefined;
  onSuccess: () => void;
  reason?: string;
  /** The fleet lets stops on the way load as well as unload. */
  stopActivitiesEnabled?: boolean;
};

type RouteRevisionDialogProps = RouteRevisionFormProps & { open: boolean; onOpenChange: (open: boolean) => void };

/** Changes the stops of a placed order, for the price that is shown before. */
export function RouteRevisionDialog({ open, onOpenChange, ...form }: RouteRevisionDialogProps) {
  const t = useTranslations("fleetDispatch.routeRevision");
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-2xl">
        <DialogTitle className="flex items-center gap-2">
          <Route aria-hidden="true" className="size-5" />
          {t("title")}
        </DialogTitle>
        {open && <RouteRevisionForm {...form} onClose={() => onOpenChange(false)} />}
      </DialogContent>
    </Dialog>
  );
}

/**
 * The props without the two callbacks are the input of the hook, so what is added to them reaches
 * the hook too.
 */
function RouteRevisionForm({ onSuccess, onClose, ...input }: RouteRevisionFormProps & { onClose: () => void }) {
  const t = useTranslations("fleetDispatch.routeRevision");
  const route = useRouteRevision(input);
  const isBusy = route.isPricing || route.isApplying;
  // Edited stops count as unsaved changes, and a running apply is reported separately.
  useUnsavedChanges(route.routeDirty, route.isApplying);

  async function apply(): Promise<void> {
    // The hook says what went wrong.
    const order = await route.apply().catch(() => undefined);
    // No order means that applying failed. The dialog then stays open with the edited stops, and
    // RouteFields shows the error kept in route.
    if (!order) return;
    onClose();
    onSuccess();
  }

  // Pricing locks Apply but not Cancel, so the user can leave while a price is being worked out.
  // While the change is being applied both are locked.
  return (
    <>
      <RouteFields order={input.order} route={route} />
      <DialogFooter>
        <DialogClose render={<Button variant="secondary" size="sm" disabled={route.isApplying} />}>
          {t("cancel")}
        </DialogClose>
        <Button size="sm" disabled={!route.canApply || isBusy} onClick={apply}>
          {isBusy && <Spinner className="size-4" />}
          {t("apply")}
        </Button>
      </DialogFooter>
    </>
  );
}
