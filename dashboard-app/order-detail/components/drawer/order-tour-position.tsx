import { useCallback } from "react";
import { useTranslations } from "#ui/environment";

/** Where an order's stops lie on its tour, counted from 1. */
export type TourPositions = { first: number; last: number; nextOnTour?: boolean };

/** Says at which stops of a tour an order is served. */
export function useTourPositionLabel(): (positions: TourPositions) => string {
  const t = useTranslations("tourSheet.position");
  return useCallback(
    ({ first, last }) => (first === last ? t("single", { position: first }) : t("range", { first, last })),
    [t],
  );
}

export function OrderTourPosition({ positions }: { positions: TourPositions }) {
  const t = useTranslations("tourSheet.position");
  const label = useTourPositionLabel();
  return (
    <span>
      <span className="whitespace-nowrap">
        {label(positions)}
        {positions.nextOnTour && " ·"}
      </span>{" "}
      {positions.nextOnTour && <strong className="whitespace-nowrap font-semibold">{t("next")}</strong>}
    </span>
  );
}
