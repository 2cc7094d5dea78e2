/*
 * Takes in fuel and charging receipts, lets the fleet approve or reject them, sums them up and
 * exports approved ones as a CSV file. A report starts as SUBMITTED, a review makes it APPROVED or
 * REJECTED, and an export turns APPROVED into EXPORTED, after which a review is refused. Every
 * call first gets its organization through `fleetOf`, which asks for the "fleetControl"
 * permission, and then works on that fleet's reports only.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { toCsv } from "#sdk/csv";
import {
  FleetEnergyExportFormat,
  FleetEnergyExportSchema,
  FleetEnergyExportStatus,
  FleetEnergyQuantityUnit,
  type FleetEnergyReport,
  FleetEnergyReportSchema,
  FleetEnergyReportStatus,
  type FleetEnergyService,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { decimalText } from "../documents/amount-text";
import { callerWith } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { invalid, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { openableFile } from "./vehicle-files";

const { SUBMITTED, IN_REVIEW, APPROVED, REJECTED, EXPORTED, LOCKED } = FleetEnergyReportStatus;

/**
 * Milliseconds since 1970. A missing time counts as 0, so such a report comes last in the
 * newest-first order.
 */
const timeOf = (at: FleetEnergyReport["occurredAt"]) => (at ? timestampDate(at).getTime() : 0);

/** Fuel and charging receipts of a fleet, from the pump to its accounting. */
export function energyMethods(backend: Backend): Partial<ServiceImpl<typeof FleetEnergyService>> {
  const { store, clock, storage } = backend;
  const now = () => timestampFromDate(clock.now());
  const fleetOf = (context: HandlerContext, organizationId: string) =>
    callerWith(context, "fleetControl", organizationId);
  // Newest receipt first. `toSorted` sorts a copy and leaves the store's list in its own order.
  const reportsOf = (organizationId: string) =>
    store.energyReports.list(organizationId).toSorted((a, b) => timeOf(b.occurredAt) - timeOf(a.occurredAt));

  return {
    createFleetEnergyReport: ({ report }, context) => {
      if (!report) throw invalid("the report is missing");
      const { organizationId, userId } = fleetOf(context, report.organizationId);
      // An unknown vehicle gives undefined here and so gets the same refusal as one of another
      // fleet.
      if (store.fleetVehicles.get(report.fleetVehicleId)?.organizationId !== organizationId) throw notFound("vehicle");
      // A quantity of 0 is refused, while an amount of 0 cents passes.
      if (report.quantity <= 0 || report.grossAmountCents < 0n) throw invalid("quantity and amount must be positive");
      // The fields after the spread replace what the request says, so a report can't arrive
      // already approved or in another user's name.
      const saved = create(FleetEnergyReportSchema, {
        ...fieldsOf(report),
        id: randomUUID(),
        organizationId,
        submittedByUserId: userId,
        status: SUBMITTED,
        reportedAt: now(),
        createdAt: now(),
        updatedAt: now(),
      });
      return { report: store.energyReports.put(saved.id, saved, organizationId) };
    },

    listFleetEnergyReports: (request, context) => {
      const { organizationId } = fleetOf(context, request.organizationId);
      // A filter left empty or at 0 lets every report through; two set filters must both match.
      const reports = reportsOf(organizationId).filter(
        ({ fleetVehicleId, status }) =>
          (!request.fleetVehicleId || fleetVehicleId === request.fleetVehicleId) &&
          (!request.statusFilter || status === request.statusFilter),
      );
      const { page, ...rest } = tokenPage(reports, request);
      return { reports: page, ...rest };
    },

    getFleetEnergySummary: (request, context) => {
      const { organizationId } = fleetOf(context, request.organizationId);
      const reports = reportsOf(organizationId);
      const having = (...statuses: FleetEnergyReportStatus[]) =>
        reports.filter(({ status }) => statuses.includes(status));
      // Cents are bigint, so the sum has to start at 0n: adding a bigint to a number throws.
      const grossOf = (some: FleetEnergyReport[]) =>
        some.reduce((sum, { grossAmountCents }) => sum + grossAmountCents, 0n);
      const quantityIn = (unit: FleetEnergyQuantityUnit) =>
        reports.reduce((sum, { quantity, quantityUnit }) => sum + (quantityUnit === unit ? quantity : 0), 0);
      const countOf = (some: unknown[]) => BigInt(some.length);
      // The total covers reports of every status, rejected ones too. With 50 € submitted, 30 €
      // approved and 20 € rejected, the total is 10000 cents, pending 5000, approved 3000 and
      // exported 0. The two quantities also span all statuses, each counting only reports in its
      // own unit.
      return {
        summary: {
          organizationId,
          totalGrossAmountCents: grossOf(reports),
          pendingGrossAmountCents: grossOf(having(SUBMITTED, IN_REVIEW)),
          approvedGrossAmountCents: grossOf(having(APPROVED)),
          exportedGrossAmountCents: grossOf(having(EXPORTED, LOCKED)),
          totalFuelLiters: quantityIn(FleetEnergyQuantityUnit.LITER),
          totalChargingKwh: quantityIn(FleetEnergyQuantityUnit.KILOWATT_HOUR),
          submittedCount: countOf(having(SUBMITTED)),
          inReviewCount: countOf(having(IN_REVIEW)),
          approvedCount: countOf(having(APPROVED)),
          rejectedCount: countOf(having(REJECTED)),
          anomalyCount: countOf(reports.flatMap(({ anomalies }) => anomalies)),
        },
      };
    },

    reviewFleetEnergyReport: ({ id, organizationId: named, status, note }, context) => {
      const { organizationId, userId } = fleetOf(context, named);
      const held = store.energyReports.get(id);
      if (held?.organizationId !== organizationId) throw notFound("report");
      if (status !== APPROVED && status !== REJECTED) throw invalid("approve or reject");
      // Checks the status held so far, not the requested one. Until the export a decision can
      // still be turned round, from approved to rejected or back.
      if (held.status === EXPORTED || held.status === LOCKED) {
        throw new ConnectError("the report is with accounting already", Code.FailedPrecondition);
      }
      // The decision is written into a copy, which then replaces the held report through `put`.
      const report = clone(FleetEnergyReportSchema, held);
      Object.assign(report, {
        status,
        reviewNote: note,
        reviewedAt: now(),
        reviewedByUserId: userId,
        updatedAt: now(),
      });
      return { report: store.energyReports.put(id, report, organizationId) };
    },

    createFleetEnergyExport: ({ organizationId: named, format, periodStart, periodEnd }, context) => {
      const { organizationId, userId } = fleetOf(context, named);
      if (format !== FleetEnergyExportFormat.CSV) throw invalid("only CSV is offered");
      // An empty period, with its end equal to its start, is refused like a reversed one.
      if (!periodStart || !periodEnd || timeOf(periodEnd) <= timeOf(periodStart)) throw invalid("name a period");
      // The start belongs to the period and the end doesn't, so periods that adjoin share no
      // receipt. From 1 March to 1 April, both at midnight, a receipt at exactly 1 April waits for
      // the next export.
      const reports = reportsOf(organizationId).filter(
        ({ status, occurredAt }) =>
          status === APPROVED && timeOf(occurredAt) >= timeOf(periodStart) && timeOf(occurredAt) < timeOf(periodEnd),
      );
      if (reports.length === 0) throw new ConnectError("no approved reports in this period", Code.FailedPrecondition);
      // The day is taken in UTC. A quantity of 42.5 becomes "42,5", with the decimal comma that
      // suits the German headings. A vehicle that has been deleted since appears with its id in
      // place of its plate.
      const rows = reports.map(({ occurredAt, fleetVehicleId, vendorName, quantity, grossAmountCents, currency }) => [
        new Date(timeOf(occurredAt)).toISOString().slice(0, 10),
        store.fleetVehicles.get(fleetVehicleId)?.licensePlate ?? fleetVehicleId,
        vendorName,
        String(quantity).replace(".", ","),
        decimalText(grossAmountCents),
        currency,
      ]);
      const csv = toCsv([["Datum", "Fahrzeug", "Verkäufer", "Menge", "Brutto", "Währung"], ...rows]);
      // Year and month of the period's start in UTC: a start of 2031-03-01T00:00Z gives
      // energie-2031-03.csv.
      const fileName = `energie-${new Date(timeOf(periodStart)).toISOString().slice(0, 7)}.csv`;
      const fileId = storage.write({ fileName, contentType: "text/csv" }, Buffer.from(csv));
      // Comes after the file is written, so a failed write leaves the reports approved for another
      // try. The new status keeps them out of later exports.
      for (const report of reports) Object.assign(report, { status: EXPORTED, exportedAt: now(), updatedAt: now() });
      const done = create(FleetEnergyExportSchema, {
        id: randomUUID(),
        organizationId,
        format,
        status: FleetEnergyExportStatus.READY,
        periodStart,
        periodEnd,
        downloadUrl: `${backend.origin}/storage/${fileId}`,
        requestedByUserId: userId,
        reportCount: reports.length,
        createdAt: now(),
        updatedAt: now(),
      });
      // The stored export keeps the plain storage address. The link from `openableFile` goes only
      // into the answer and is made anew at each listing.
      store.energyExports.put(done.id, done, organizationId);
      return { export: { ...done, downloadUrl: openableFile(backend, done.downloadUrl) } };
    },

    listFleetEnergyExports: (request, context) => {
      const { organizationId } = fleetOf(context, request.organizationId);
      // `toReversed` gives a reversed copy, so the last entry of the store's list comes first, and
      // pages are cut from that order.
      const { page, nextPageToken } = tokenPage(store.energyExports.list(organizationId).toReversed(), request);
      const exports = page.map((entry) => ({ ...entry, downloadUrl: openableFile(backend, entry.downloadUrl) }));
      return { exports, nextPageToken };
    },
  };
}
