import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { sameJson } from "#app/runtime";
import { isVersionConflict, useRecordForm } from "#app/runtime/records";
import type { Facility } from "#sdk/gen/facilities/v1/facilities_pb";
import {
  type FacilitySiteForm,
  facilitySiteFormFromFacility,
  facilitySiteRequest,
  primaryPool,
} from "../rules/facility-site-form";
import { facilityClient, invalidateFacilities, readFacility } from "./use-facility-operations";

/** Saves how a site works, but for its docks. They have a version of their own. */
export async function saveFacilitySite(facility: Facility, form: FacilitySiteForm): Promise<Facility> {
  const { site } = facilitySiteRequest(form, facility);
  const request = { ...site, facilityId: facility.id, expectedVersion: facility.version };
  return (await facilityClient.updateFacility(request)).facility ?? facility;
}

export async function saveFacilityDocks(facility: Facility, form: FacilitySiteForm): Promise<Facility> {
  const pool = primaryPool(facility);
  if (!pool) return facility;
  const { capacityPool } = await facilityClient.upsertCapacityPool({
    ...facilitySiteRequest(form, facility).docks,
    facilityId: facility.id,
    capacityPoolId: pool.id,
    name: pool.name,
    active: true,
    expectedVersion: pool.version,
  });
  const capacityPools = facility.capacityPools.map((held) => (held === pool && capacityPool ? capacityPool : held));
  return { ...facility, capacityPools };
}

/** The site after a save whose answer got lost: it is refused as outdated now, although nobody else has changed it. */
async function findSavedSite(facility: Facility, form: FacilitySiteForm): Promise<Facility | undefined> {
  const now = await readFacility(facility.id);
  const held = facilitySiteRequest(facilitySiteFormFromFacility(now), now).site;
  // The docks stay as they were found, so that a colleague's are not replaced.
  return sameJson(held, facilitySiteRequest(form, now).site)
    ? { ...now, capacityPools: facility.capacityPools }
    : undefined;
}

/** The form of a loading site that is there. */
export function useFacilitySiteForm(facility: Facility) {
  const queryClient = useQueryClient();
  // When only the docks have failed, the site has its next version already.
  const halfSaved = useRef<{ record: Facility; site: Facility }>(undefined);
  return useRecordForm({
    record: facility,
    valuesOf: facilitySiteFormFromFacility,
    read: () => readFacility(facility.id),
    async save({ record, values }) {
      const known = halfSaved.current?.record === record ? halfSaved.current.site : record;
      const site = await saveFacilitySite(known, values).catch(async (error) => {
        const saved = isVersionConflict(error) && (await findSavedSite(known, values));
        return saved || Promise.reject(error);
      });
      halfSaved.current = { record, site };
      const saved = await saveFacilityDocks(site, values);
      void invalidateFacilities(queryClient);
      return saved;
    },
  });
}
