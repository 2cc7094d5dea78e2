/*
 * Shows the route map in a dialog for placing one stop, with `pinStopId` in the booking deciding
 * both whether it is open and which stop is placed.
 */
import { OrderRouteMap } from "#app/order-creation/components";
import { useTranslations } from "#ui/environment";
import { Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";
import type { PublicBooking } from "../data/use-public-booking-form";

/**
 * The dialog has no use for this report from the map. Being defined outside the component, the
 * function stays the same on every render.
 */
const ignore = () => {};

/** Asks for the exact spot of a stop where there is no room for a map beside the form. */
export function StopPinDialog({ booking }: { booking: PublicBooking }) {
  const t = useTranslations("fleetBookingPage.public.route");
  // There is no separate open flag: null means closed. The dialog itself can only ask to close,
  // which runs `closeStopPin`; a request to open is ignored. Changes made on the map go through
  // `handleStopsChange` into the booking's own stops, so closing has nothing left to save.
  const { stops, handleStopsChange, pinStopId, openStopPin, closeStopPin } = booking;
  return (
    <Dialog open={pinStopId !== null} onOpenChange={(isOpen) => isOpen || closeStopPin()}>
      <DialogContent className="flex h-[min(32rem,90dvh)] w-[min(40rem,95vw)] flex-col">
        <DialogHeader>
          <DialogTitle>{t("pinTitle")}</DialogTitle>
        </DialogHeader>
        <div className="min-h-0 flex-1 overflow-hidden rounded-lg">
          <OrderRouteMap
            stops={stops}
            onChange={handleStopsChange}
            placedStopId={pinStopId}
            onPlace={openStopPin}
            onPlaceSupportChange={ignore}
          />
        </div>
      </DialogContent>
    </Dialog>
  );
}
