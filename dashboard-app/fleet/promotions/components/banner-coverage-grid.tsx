/*
 * Draws a table with a row for each vehicle and a column for each month, each cell coloured by the
 * state of that month's proof. The months come from the platform's date, the states from a map
 * built once per render out of the proofs, and the cells look themselves up in it by vehicle and
 * month. A legend below uses the same states, colours and texts, so the two cannot drift apart.
 */
import { platformDate } from "#app/runtime";
import type { BannerProof } from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";
import { COVERAGE_STATES, type CoverageState, coverageByMonth, coverageMonths } from "../rules/proof-figures";
import { type BannerCopyScope, useBannerTexts } from "./banner-texts";

/** More vehicles than these would be a list, not a picture. */
const MAX_VEHICLES = 12;

/**
 * Typed as a full record, so a new coverage state does not compile until it has a colour here.
 */
const COLORS: Record<CoverageState, string> = {
  approved: "bg-green-progress",
  pending: "bg-amber-progress",
  rejected: "bg-destructive",
  missing: "bg-trovela-creme",
};

export type BannerVehicleOption = { id: string; label: string };

type BannerCoverageGridProps = {
  applicationId: string;
  /**
   * An empty list is allowed and renders nothing, which is what an application without a vehicle
   * leads to.
   */
  vehicles: readonly BannerVehicleOption[];
  proofs: readonly BannerProof[];
  copyScope: BannerCopyScope;
};

/** Which months of a year are covered by a photo. */
export function BannerCoverageGrid({ applicationId, vehicles, proofs, copyScope }: BannerCoverageGridProps) {
  const t = useBannerTexts(copyScope);
  const locale = useLocale();
  // Stands after the hooks, since React needs them called in the same order on every render. 12
  // vehicles are still drawn; 0 or 13 give nothing.
  if (vehicles.length === 0 || vehicles.length > MAX_VEHICLES) return null;
  // The key "2026-05" becomes midnight UTC on 1 May and is formatted in UTC as well. In a viewer's
  // own zone west of Greenwich that moment is still 30 April, and the column would be headed with
  // the wrong month.
  const months = coverageMonths(platformDate()).map((key) => ({
    key,
    label: new Date(`${key}-01T00:00Z`).toLocaleDateString(locale, { month: "short", timeZone: "UTC" }),
  }));
  // Grouped once here, so that the cells need no search through the proofs.
  const cells = coverageByMonth({ applicationId, vehicleIds: vehicles.map(({ id }) => id), proofs });
  return (
    <section className="flex flex-col gap-4 rounded-2xl bg-white p-5 shadow-xs sm:p-6">
      <header>
        <h3 className="font-semibold text-lg">{t("coverage.title")}</h3>
        <p className="text-sm text-trovela-grey">{t("coverage.subtitle")}</p>
      </header>
      <div className="overflow-x-auto">
        <table className="w-full min-w-xl table-fixed text-sm">
          <thead>
            <tr>
              <td className="w-28" />
              {months.map(({ key, label }) => (
                <th key={key} scope="col" className="pb-2 font-normal text-trovela-grey text-xs">
                  {label}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {vehicles.map((vehicle) => (
              <tr key={vehicle.id}>
                <th scope="row" className="truncate pe-3 text-start font-medium">
                  {vehicle.label}
                </th>
                {months.map(({ key, label }) => {
                  // The key must be put together just as coverageByMonth does it, vehicle id,
                  // space, month, as in "v1 2026-05"; with any other form every lookup would fail
                  // and the cell would show "missing". The colour alone says nothing to a screen
                  // reader, so the label below spells out vehicle, month and state.
                  const state = cells.get(`${vehicle.id} ${key}`) ?? "missing";
                  return (
                    <td key={key} className="p-0.5">
                      <span
                        role="img"
                        aria-label={`${vehicle.label} ${label}: ${t(`coverage.legend.${state}`).toLocaleLowerCase(locale)}`}
                        title={t(`coverage.legend.${state}`)}
                        className={cn("block h-7 rounded-sm", COLORS[state])}
                      />
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <ul className="flex flex-wrap gap-x-5 gap-y-1 text-trovela-grey text-xs">
        {COVERAGE_STATES.map((state) => (
          <li key={state} className="flex items-center gap-1.5">
            <span aria-hidden="true" className={cn("size-3 rounded-sm", COLORS[state])} />
            {t(`coverage.legend.${state}`)}
          </li>
        ))}
      </ul>
    </section>
  );
}
