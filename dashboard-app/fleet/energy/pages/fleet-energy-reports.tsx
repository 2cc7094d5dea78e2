/*
 * Renders one of four sections of a fleet's energy page from two reads, the receipts and the
 * summary. The receipts are analysed here, and the result goes to the sections together with the
 * vehicle names and drivers. Vehicles and drivers are read apart from that: when they fail, a
 * panel says so and the section still appears. The receipt editor is mounted in every section, but
 * its button stands only in the reports section.
 */
import { useQuery } from "@tanstack/react-query";
import { Plus } from "lucide-react";
import { useMemo } from "react";
import { fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useAllFleetVehicles, vehicleLabel } from "#app/fleet/vehicles";
import { useSession } from "#app/runtime";
import { NotRead, readTogether } from "#app/runtime/reading";
import { FleetTabHeader, useOpened } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, LoadFailure, ToolbarButton } from "#ui/tables";
import { EnergyExports } from "../components/energy-exports";
import { EnergyOverview } from "../components/energy-overview";
import { EnergyReportEditor } from "../components/energy-report-editor";
import { EnergyReportsTable } from "../components/energy-reports-table";
import { RouteFitCheck } from "../components/route-fit-check";
import { VehicleEnergyTable } from "../components/vehicle-energy-table";
import { useEnergyReports, useEnergySummary } from "../data/use-energy";
import { analyseFleetEnergy } from "../rules/energy-analysis";

export type EnergySection = "overview" | "readiness" | "transformation" | "reports";

/** What the fleet's fuel and electricity cost, from the single receipt to the question which vehicle comes next. */
export function FleetEnergyReports({ section }: { section: EnergySection }) {
  const t = useTranslations("fleetEnergy");
  const tChoices = useTranslations("dashboardPlaceOrder.internalAssignment");
  const organizationId = useSession().data?.session.activeOrganizationId ?? null;
  const energy = useEnergyReports(organizationId);
  const summary = useEnergySummary(organizationId);
  const { vehicles, ...vehicleList } = useAllFleetVehicles(organizationId);
  const driverList = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const known = readTogether({ vehicleList, driverList });
  // Until the drivers are read, or if that fails, the sections and the editor get an empty list
  // instead of waiting.
  const drivers = driverList.data ?? [];
  // The opened value carries nothing, hence true. editor.opening is the editor's key, so whenever
  // it changes React mounts the editor anew and drops what was typed before.
  const editor = useOpened<true>();
  // Runs again only when the list of receipts changes, for instance after a further page, not on
  // each opening of the editor.
  const analysis = useMemo(() => analyseFleetEnergy(energy.reports), [energy.reports]);
  const vehicleNames = useMemo(
    () => new Map(vehicles.map((vehicle) => [vehicle.id, vehicleLabel(vehicle)])),
    [vehicles],
  );

  function content() {
    // Only the overview passes the summary's query. Elsewhere the entry is false, so the test for
    // data.summary below also tells the overview from the other sections.
    const reading = readTogether({ energy, summary: section === "overview" && summary });
    const { data } = reading;
    if (!data)
      return <NotRead of={reading} failed={t("loadFailed")} waiting={<Skeleton className="h-96 rounded-2xl" />} />;
    if (data.summary) return <EnergyOverview summary={data.summary} analysis={analysis} />;
    // One set of props for the three remaining sections; analysis and reports come from the same
    // list, so rows and receipts agree.
    const shown = { organizationId, analysis, vehicleNames, drivers, reports: energy.reports };
    if (section === "readiness") return <RouteFitCheck {...shown} />;
    if (section === "transformation") return <VehicleEnergyTable {...shown} />;
    return (
      <>
        <EnergyReportsTable {...shown} />
        <EnergyExports {...shown} />
      </>
    );
  }

  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t(`sections.${section}.title`)}
        description={t(`sections.${section}.description`)}
        actions={
          section === "reports" && (
            <ToolbarButton isMain icon={Plus} label={t("form.title")} onClick={() => editor.open(true)} />
          )
        }
      />
      {energy.isFetchNextPageError && <LoadFailure panel message={t("incomplete")} onRetry={energy.fetchNextPage} />}
      {!known.data && <NotRead of={known} panel failed={tChoices("loadFailed")} waiting={null} />}
      {content()}
      <EnergyReportEditor
        key={editor.opening}
        open={editor.isOpen}
        onClose={editor.close}
        organizationId={organizationId}
        vehicleNames={vehicleNames}
        drivers={drivers}
      />
    </div>
  );
}
