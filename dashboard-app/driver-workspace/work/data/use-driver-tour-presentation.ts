/*
 * Gives components a memoised function that takes the shared presentation of a tour and puts
 * driver wording for its status and name on top, using the formatted tour id when nothing is left
 * of the label without its prefix.
 */
import { useCallback } from "react";
import { formatTourReference, stripTourPrefix } from "#app/orders";
import { tourPresentation } from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { driverTourStatus } from "../rules/driver-tour-status";

/** Tells a tour's name, state and colours in the words of its driver. */
export function useDriverTourPresentation() {
  const t = useTranslations("tourSheet");
  return useCallback(
    (tour: Tour) => {
      const presentation = tourPresentation(tour);
      return {
        ...presentation,
        statusLabel: t(`driverStatus.${driverTourStatus(presentation.state)}`),
        name: t("tourName", { name: stripTourPrefix(tour.label) || formatTourReference(tour.id) }),
      };
    },
    [t],
  );
}
