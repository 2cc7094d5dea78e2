import { useTranslations } from "#ui/environment";
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";
import type { DriverHoursCheckState } from "../rules/driver-hours";
import { TourDriverHoursConfirmLine } from "./tour-driver-hours";

type ConfirmTourChangeProps = {
  open: boolean;
  driverName: string;
  check: DriverHoursCheckState;
  onOpenChange: (open: boolean) => void;
  onConfirm: () => void;
};

/** The last look before a driver is told that his tour has changed. */
export function ConfirmTourChange({ open, driverName, check, onOpenChange, onConfirm }: ConfirmTourChangeProps) {
  const t = useTranslations("tourSheet.edit");
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("confirm.title", { driver: driverName })}</AlertDialogTitle>
          <AlertDialogDescription render={<div />}>
            <p>{t("driverTakesOver", { driver: driverName })}</p>
            <TourDriverHoursConfirmLine check={check} />
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t("confirm.keep")}</AlertDialogCancel>
          <AlertDialogAction onClick={onConfirm}>{t("confirm.send")}</AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
