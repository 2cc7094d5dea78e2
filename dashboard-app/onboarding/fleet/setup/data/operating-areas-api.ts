/*
 * Binds the operating areas API to the dispatch transport once.
 */
import { createOperatingAreasApi } from "#app/fleet-admin/operating-areas";
import { dispatchTransport } from "#app/runtime";

export const operatingAreasApi = createOperatingAreasApi(dispatchTransport);
