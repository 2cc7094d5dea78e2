/*
 * Binds some of the invoicing settings to a record form. The caller hands over the record it has
 * and two mappings, from settings to values and back. Reading anew and saving both end in the
 * whole settings record, and saving also invalidates the fleet's invoice queries.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { readAnew, useRecordForm } from "#app/runtime/records";
import { type FleetInvoiceSettings, FleetInvoiceSettingsSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { fleetInvoicesClient } from "./fleet-invoice-clients";
import { useFleetInvoiceSettings, useInvalidateFleetInvoices } from "./use-fleet-invoices";

type SettingsFormOptions<Values> = {
  organizationId: string;
  settings: FleetInvoiceSettings;
  valuesOf: (settings: FleetInvoiceSettings) => Values;
  /** The settings that the values stand for; the others stay as they are. */
  settingsOf: (values: Values) => MessageInitShape<typeof FleetInvoiceSettingsSchema>;
};

/** A form for some of a fleet's invoicing settings, which are one record. */
export function useInvoiceSettingsForm<Values extends object>(options: SettingsFormOptions<Values>) {
  const query = useFleetInvoiceSettings(options.organizationId);
  const invalidate = useInvalidateFleetInvoices(options.organizationId);
  // An answer without settings becomes an error here, so neither reading nor saving hands the form
  // an undefined record.
  const found = (settings: FleetInvoiceSettings | undefined): FleetInvoiceSettings => {
    if (!settings) throw new Error("The invoicing settings are missing");
    return settings;
  };
  return useRecordForm({
    record: options.settings,
    valuesOf: options.valuesOf,
    read: async () => found((await readAnew(query)).settings),
    async save({ record, values }) {
      // With $typeName left in, create would take the spread object for a finished message and not
      // build one from it.
      const { $typeName: _name, $unknown: _unknown, ...stored } = record;
      const answer = await fleetInvoicesClient().updateFleetInvoiceSettings({
        expectedVersion: record.version,
        settings: create(FleetInvoiceSettingsSchema, { ...stored, ...options.settingsOf(values) }),
      });
      // Awaited before the answer is returned, so the save lasts until the invalidation is
      // through.
      await invalidate();
      return found(answer.settings);
    },
  });
}
