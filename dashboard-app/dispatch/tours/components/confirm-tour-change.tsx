/*
 * Asks for confirmation before a changed tour goes to its driver, naming the driver and adding
 * what the driving-hours check has to say. It keeps no state: the parent decides when it is open
 * and does the sending in onConfirm.
 */
import type { DriverHoursCheckState } from "#app/tours";
import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { TourDriverHoursConfirmLine } from "./tour-driver-hours";

type ConfirmTourChangeProps = {
  open: boolean;
  driverName: string;
  /**
   * Feeds the extra line in the description and nothing else; a violation or a running check does
   * not block the confirm button here.
   */
  check: DriverHoursCheckState;
  onConfirm: () => void;
  onClose: () => void;
};

/** The last look before a driver is told that his tour has changed. */
export function ConfirmTourChange({ open, driverName, check, onConfirm, onClose }: ConfirmTourChangeProps) {
  const t = useTranslations("tourSheet.edit");
  return (
    <ConfirmDialog
      open={open}
      title={t("confirm.title", { driver: driverName })}
      description={
        <>
          <p>{t("driverTakesOver", { driver: driverName })}</p>
          <TourDriverHoursConfirmLine check={check} />
        </>
      }
      cancelLabel={t("confirm.keep")}
      confirmLabel={t("confirm.send")}
      onConfirm={onConfirm}
      onClose={onClose}
    />
  );
}
