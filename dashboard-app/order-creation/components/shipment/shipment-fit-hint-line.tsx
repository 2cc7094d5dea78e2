/*
 * Says in one line that the goods do not fit and, where the caller has supplied the means, adds a
 * link button that helps. Without a hint the paragraph stays in place, empty and hidden.
 */
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

/** Why the goods and the vehicle do not go together, and what helps. */
export type ShipmentFitHint = {
  /** `tooSmall`: a larger vehicle would do. `noVehicle`: there is none. */
  kind: "tooSmall" | "noVehicle";
  /**
   * Needed together with `onSelectVehicle`: if either is missing, `tooSmall` shows its text
   * without a button.
   */
  vehicleName?: string;
  onSelectVehicle?: () => void;
  onRequestQuote?: () => void;
};

export function ShipmentFitHintLine({ hint }: { hint: ShipmentFitHint | undefined }) {
  const t = useTranslations("transportChoice.shipment");
  const tChoice = useTranslations("dashboardPlaceOrder.transportChoice");
  const { kind, vehicleName, onSelectVehicle, onRequestQuote } = hint ?? {};
  // `onRequestQuote` is offered only for `noVehicle`; it does not step in when a larger vehicle
  // cannot be named.
  const help =
    kind === "tooSmall"
      ? vehicleName && onSelectVehicle && { text: t("chooseVehicle", { vehicle: vehicleName }), act: onSelectVehicle }
      : onRequestQuote && { text: tChoice("contactSupport"), act: onRequestQuote };
  return (
    <p role="status" className="text-amber-text text-sm empty:hidden">
      {kind && t(kind === "tooSmall" ? "doesNotFitShort" : "noVehicleFitsShort")}
      {help && (
        <>
          {" · "}
          <Button variant="link" size="auto" className="inline text-sm" onClick={help.act}>
            {help.text}
          </Button>
        </>
      )}
    </p>
  );
}
