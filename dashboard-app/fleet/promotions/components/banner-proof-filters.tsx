/*
 * Draws the controls that narrow the list of sent photos by status, month, sender and vehicle. It
 * keeps no state: the current filters come in as a prop, and each control sends a full new set
 * through onChange. The proofs, vehicles and directory serve to build the choices; no sifting
 * takes place here.
 */
import { platformDate } from "#app/runtime";
import type { BannerProof } from "#sdk/gen/promotions/v1/promotions_pb";
import { useTranslations } from "#ui/environment";
import { Tabs, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { FilterMenu } from "#ui/tables";
import type { BannerMemberDirectory } from "../data/use-banner-member-directory";
import { toUtcMonthKey } from "../rules/constants";
import { PROOF_STATUS_OPTIONS, type ProofFilters } from "../rules/proof-filters";
import type { BannerVehicleOption } from "./banner-coverage-grid";
import { memberName } from "./banner-member";
import { type BannerCopyScope, useBannerTexts } from "./banner-texts";
import { MonthField } from "./month-field";

/**
 * Stands for "no restriction" in the controls. For sender and vehicle the filters themselves hold
 * "" instead, so the value is translated on the way in and out.
 */
const ALL = "all";

type BannerProofFiltersProps = {
  filters: ProofFilters;
  onChange: (filters: ProofFilters) => void;
  proofs: readonly BannerProof[];
  vehicles: readonly BannerVehicleOption[];
  directory: BannerMemberDirectory;
  showDrivers: boolean;
  copyScope: BannerCopyScope;
};

/** Sifts the photos that were sent. */
export function BannerProofFilters({
  filters,
  onChange,
  proofs,
  vehicles,
  directory,
  showDrivers,
  copyScope,
}: BannerProofFiltersProps) {
  const t = useBannerTexts(copyScope);
  const tOwn = useTranslations("bannerProgramme");
  // Merges one changed field into the current filters, so that setting the month leaves status,
  // sender and vehicle as they were.
  const change = (changed: Partial<ProofFilters>) => onChange({ ...filters, ...changed });
  // The sender being filtered by is added to those found in the proofs, so the menu can still name
  // the active choice when no listed proof is from that person. The Set removes repeats and
  // filter(Boolean) drops empty ids. The order follows the ids, not the displayed names.
  const senders = [...new Set([...proofs.map((proof) => proof.submittedByUserId), filters.submittedBy])]
    .filter(Boolean)
    .sort((a, b) => a.localeCompare(b));
  const withAll = (title: string, choices: { value: string; title: string }[]) => [{ value: ALL, title }, ...choices];
  // Undoes the || ALL used for the menu values: "all" becomes "", any other id passes through.
  const chosen = (value: string) => (value === ALL ? "" : value);
  // The tab value arrives untyped, so it is looked up among the known options, and an unknown one
  // falls back to "all".
  return (
    <div className="flex flex-wrap items-center gap-2">
      <Tabs
        value={filters.status}
        onValueChange={(value) => change({ status: PROOF_STATUS_OPTIONS.find((option) => option === value) ?? ALL })}
      >
        <TabsList>
          <TabsIndicator />
          {PROOF_STATUS_OPTIONS.map((option) => (
            <TabsTrigger key={option} size="tool" value={option}>
              {t(`proofs.filters.statusOptions.${option}`)}
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
      <MonthField
        label={t("proofs.filters.month")}
        value={filters.month}
        onChange={(month) => change({ month })}
        latest={toUtcMonthKey(platformDate())}
        anyLabel={tOwn("allMonths")}
      />
      {showDrivers && (
        <FilterMenu
          name={t("proofs.filters.driver")}
          value={filters.submittedBy || ALL}
          choices={withAll(
            t("proofs.filters.allDrivers"),
            senders.map((userId) => ({
              value: userId,
              title: memberName(directory.get(userId)) || t("proofs.unknownDriver"),
            })),
          )}
          onChoose={(value) => change({ submittedBy: chosen(value) })}
        />
      )}
      <FilterMenu
        name={t("proofs.filters.vehicle")}
        value={filters.vehicleId || ALL}
        choices={withAll(
          t("proofs.filters.allVehicles"),
          vehicles.map((vehicle) => ({ value: vehicle.id, title: vehicle.label })),
        )}
        onChoose={(value) => change({ vehicleId: chosen(value) })}
      />
    </div>
  );
}
