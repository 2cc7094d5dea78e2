/*
 * Shows one stop of a tour in a detail drawer: a header with the place, a list of labelled fields
 * and, where the caller allows it, a button that leads to the order. The caller owns both the open
 * state and the stop; nothing is read or kept here. `open` and `stop` are separate, so the drawer
 * can be open while its panel is still empty.
 */
import type { OrderStopRow } from "#app/orders";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import {
  DetailFieldList,
  Drawer,
  DrawerPanel,
  DrawerPanelBody,
  DrawerPanelFooter,
  DrawerPanelHeader,
} from "#ui/overlays";

export type TourStopDetailsDrawerProps = {
  open: boolean;
  stop: OrderStopRow | undefined;
  /**
   * Appears in the header's description; a missing number becomes a dash there.
   */
  number: number | undefined;
  onOpenChange: (open: boolean) => void;
  /**
   * Without it the panel has no footer.
   */
  onOpenOrder?: (() => void) | undefined;
};

/**
 * Looked up with `stop.arrival.tone`, so each tone that a row can carry needs an entry here.
 */
const arrivalTones = { positive: "text-green-text", warning: "text-amber-text", negative: "text-red-text" };

/** Who is at a stop, when he expects the driver, and what there is to know about the place. */
export function TourStopDetailsDrawer({ open, stop, number, onOpenChange, onOpenOrder }: TourStopDetailsDrawerProps) {
  const t = useTranslations("orderSheet.stopDetails");
  const tOrder = useTranslations("series.order");
  const tActivity = useTranslations("fleetScheduler.quickCard");
  // The contact entry uses `||`, so an empty name also gives way to `crmAccountName`. The
  // shipments entry takes even its label from the stop, which is why it is spread in only when
  // there are shipments.
  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <DrawerPanel className="max-w-(--drawer-detail)">
        {stop && (
          <>
            <DrawerPanelHeader
              title={stop.name ?? stop.address}
              description={t("title", { number: number ?? "–" })}
              closeLabel={t("close")}
            />
            <DrawerPanelBody>
              <DetailFieldList
                entries={[
                  { label: t("address"), value: stop.address },
                  { label: tActivity("time"), value: stop.timeWindowLabel },
                  {
                    label: t("arrival"),
                    node: stop.arrival && (
                      <span className={cn(arrivalTones[stop.arrival.tone])}>
                        {stop.arrival.arrivedAtLabel} · {stop.arrival.label}
                      </span>
                    ),
                  },
                  { label: t("contact"), value: stop.contact?.name || stop.crmAccountName },
                  { label: t("phone"), value: stop.contact?.phone },
                  { label: t("email"), value: stop.contact?.email },
                  { label: t("notes"), value: stop.details },
                  ...(stop.externalShipments
                    ? [{ label: stop.externalShipments.title, value: stop.externalShipments.numbers }]
                    : []),
                ]}
              />
            </DrawerPanelBody>
            {onOpenOrder && (
              <DrawerPanelFooter>
                <Button size="sm" variant="outline" onClick={onOpenOrder}>
                  {tOrder("open")}
                </Button>
              </DrawerPanelFooter>
            )}
          </>
        )}
      </DrawerPanel>
    </Drawer>
  );
}
