/*
 * Feeds the shared pin confirmation with translated texts and the stop's number. Address, state
 * and callbacks pass through as they come, so the caller alone decides what is shown and what
 * confirming does.
 */
import { useTranslations } from "#ui/environment";
import { StopPinConfirmation } from "#ui/logistics";
import type { OrderMapStop } from "./order-map-stop";

/**
 * A new stop type needs an entry here too, because the overlay looks up its label by `type`.
 */
const STOP_LABELS = { pickup: "stopLabelPickup", dropoff: "stopLabelDropoff", stop: "stopLabelMid" } as const;

type StopPinOverlayProps = {
  number: number;
  type: OrderMapStop["type"];
  address: string | undefined;
  state: "idle" | "resolving" | "failed";
  onConfirm: () => void;
  onCancel?: (() => void) | undefined;
};

/** The pin in the middle of the map, and the question whether it stands right. */
export function StopPinOverlay({ number, type, ...pin }: StopPinOverlayProps) {
  const t = useTranslations();
  const labels = {
    stop: t(`orderStopList.${STOP_LABELS[type]}`),
    loading: t("locationSelection.loading"),
    unavailable: t("dashboardPlaceOrder.pinUnavailable"),
    hint: t("locationSelection.mapHint"),
    confirm: t("locationSelection.confirm"),
    cancel: t("locationSelection.cancel"),
  };
  return <StopPinConfirmation {...pin} number={String(number)} labels={labels} />;
}
