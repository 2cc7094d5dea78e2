/*
 * Creates and updates a loading site through several platform calls, none of which undoes an
 * earlier one. A new site goes through address, place and facility, then docks and date exceptions
 * where the form has them; an existing one goes through facility, then docks. The private fields
 * of the class remember what each step has made, so calling create again after an error skips what
 * is there already. They are emptied only once a whole run has ended without an error. The hook
 * keeps one instance for as long as its component is mounted.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { crmTransport } from "#app/runtime";
import {
  AddressValidationStatus,
  CrmPlaceKind,
  CrmRecordStatus,
  CrmService,
  CrmStopType,
} from "#sdk/gen/crm/v1/crm_pb";
import type { Facility, FacilityCapacityPool } from "#sdk/gen/facilities/v1/facilities_pb";
import { type FacilitySiteForm, facilitySiteRequest, primaryPool } from "../rules/facility-site-form";
import { useFacilitySetupMutations } from "./use-facility-operations";

export type SiteAddress = {
  formattedAddress: string;
  streetLine1: string;
  postalCode: string;
  city: string;
  country: string;
  latitude?: number | undefined;
  longitude?: number | undefined;
  googlePlaceId: string;
};

/** Where a new site is. */
export type SiteEntry = { label: string; address: SiteAddress; savedPlaceId: string | undefined };

/** Something that the platform should have made has no id. */
export class FacilitySetupError extends Error {
  override readonly name = "FacilitySetupError";
}

const DEFAULT_POOL_NAME = "Docks";
const crm = createClient(CrmService, crmTransport);
type Crm = Pick<typeof crm, "createAddress" | "createPlace">;
type Setup = {
  [Name in keyof ReturnType<typeof useFacilitySetupMutations>]: ReturnType<
    typeof useFacilitySetupMutations
  >[Name]["mutateAsync"];
};

/** What earlier attempts have made already, with the input they made it from. */
type Made = { input: string; id: string };

/** Sets up a site in several steps. An attempt that failed half-way goes on where it stopped. */
export class FacilitySiteSetup {
  #address: Made | undefined;
  #place: Made | undefined;
  #attempt: { fingerprint: string; key: string } | undefined;
  #created: Facility | undefined;

  constructor(
    private readonly setup: Setup,
    private readonly records: Crm = crm,
    private readonly onPlaceCreated: () => void = () => {},
  ) {}

  /** `onSiteSaved` hands over what the next attempt begins with, should the docks fail. */
  async update(
    facility: Facility,
    form: FacilitySiteForm,
    onSiteSaved?: (updated: Facility) => void,
  ): Promise<Facility> {
    const { site, docks } = facilitySiteRequest(form, facility);
    const answer = await this.setup.updateFacility({
      ...site,
      facilityId: facility.id,
      expectedVersion: facility.version,
    });
    const updated = answer.facility ?? facility;
    // Should the docks fail, the next attempt has to know this version.
    if (this.#created?.id === updated.id) this.#created = updated;
    // Told before the docks are touched: if their call throws, the caller gets no return value,
    // but it does hold the version that its next expectedVersion needs.
    onSiteSaved?.(updated);
    const pool = primaryPool(updated);
    if (!pool) return updated;
    const { capacityPool } = await this.#savePool(updated, pool, docks);
    return withPool(updated, capacityPool);
  }

  async create(entry: SiteEntry, organizationId: string, form: FacilitySiteForm): Promise<void> {
    // A throw here skips the reset below, so the next call finds the ids and the key of this one.
    await this.#create(entry, organizationId, form);
    // The next site is another one, wherever it is.
    this.#address = this.#place = this.#attempt = this.#created = undefined;
  }

  async #create(entry: SiteEntry, organizationId: string, form: FacilitySiteForm): Promise<void> {
    const { site, docks } = facilitySiteRequest(form);
    const placeId = await this.#ensureFacilityPlace(entry, organizationId);
    // The site stands already; only what came after it has failed.
    if (this.#created?.placeId === placeId) {
      // A retry can itself stop half-way. When the site stood at version 3 and is saved as 4 but
      // the docks fail, update has put version 4 into #created before the throw, and the following
      // attempt sends 4.
      this.#created = await this.update(this.#created, form);
      return;
    }
    const { timeZone, operatingWindows, arrivalGraceMinutes } = site;
    // Holds what the create call depends on. Buffer, resource names and date exceptions are left
    // out because later calls send them. A new field in the create call belongs in here too, or
    // its changed value would go out under the old key.
    const fingerprint = JSON.stringify({
      canonicalPlaceId: placeId,
      timeZone,
      operatingWindows,
      capacity: docks.concurrentCapacity,
      slotMinutes: docks.slotDurationMinutes,
      reviewRequired: form.reviewRequired,
      arrivalGraceMinutes,
    });
    // Same content, same key: a retry after a lost answer repeats the key, so the platform can
    // recognise it. Raising the capacity from 2 to 3 changes the fingerprint and brings a new key.
    if (this.#attempt?.fingerprint !== fingerprint) this.#attempt = { fingerprint, key: crypto.randomUUID() };
    const { facility } = await this.setup.createFacility({
      placeId,
      timeZone,
      operatingWindows,
      arrivalGraceMinutes,
      defaultPoolName: DEFAULT_POOL_NAME,
      defaultConcurrentCapacity: docks.concurrentCapacity,
      defaultSlotDurationMinutes: docks.slotDurationMinutes,
      defaultBookingMode: docks.bookingMode,
      idempotencyKey: this.#attempt.key,
    });
    if (!facility) return;
    // Noted before the follow-up calls, so that a failure in them leads the next attempt to an
    // update instead of a second create.
    this.#created = facility;
    const pool = primaryPool(facility);
    // The create call carries neither resource names nor buffer. With no names and a buffer of 0
    // the pool needs no second call; a buffer of 15 does.
    if (pool && (docks.resourceNames.length > 0 || docks.bufferMinutes > 0)) {
      const { capacityPool } = await this.#savePool(facility, pool, docks);
      this.#created = withPool(facility, capacityPool);
    }
    if (site.dateExceptions.length > 0) {
      await this.setup.updateFacility({ ...site, facilityId: facility.id, expectedVersion: facility.version });
    }
  }

  #savePool(
    { id: facilityId }: Facility,
    { id: capacityPoolId, name, version }: FacilityCapacityPool,
    docks: ReturnType<typeof facilitySiteRequest>["docks"],
  ) {
    return this.setup.upsertCapacityPool({
      ...docks,
      facilityId,
      capacityPoolId,
      name,
      active: true,
      expectedVersion: version,
    });
  }

  /**
   * Gives back the id of a saved place as it is, or makes an address and then a place on it. Each
   * result is remembered beside the JSON of its input, so a retry repeats only the steps whose
   * input changed or that never finished.
   */
  async #ensureFacilityPlace({ label, address, savedPlaceId }: SiteEntry, organizationId: string): Promise<string> {
    if (!organizationId) throw new FacilitySetupError("There is no organization");
    if (savedPlaceId) return savedPlaceId;
    const addressInput = JSON.stringify([organizationId, address]);
    // Contains the address input, so another address also means another place. Changing just the
    // label from North to South keeps the address id and makes one new place.
    const placeInput = JSON.stringify([addressInput, label.trim()]);
    if (this.#place?.input === placeInput) return this.#place.id;

    if (this.#address?.input !== addressInput) {
      const googlePlaceId = address.googlePlaceId.trim();
      // Missing coordinates go out as 0 and a blank country as DE. Only a googlePlaceId with
      // something left after trimming marks the address as validated.
      const answer = await this.records.createAddress({
        organizationId,
        address: {
          organizationId,
          formattedAddress: address.formattedAddress.trim(),
          streetLine1: address.streetLine1.trim(),
          postalCode: address.postalCode.trim(),
          city: address.city.trim(),
          country: address.country.trim().toUpperCase() || "DE",
          latitude: address.latitude ?? 0,
          longitude: address.longitude ?? 0,
          googlePlaceId,
          validationStatus: googlePlaceId ? AddressValidationStatus.VALIDATED : AddressValidationStatus.UNVALIDATED,
        },
      });
      this.#address = { input: addressInput, id: idOf(answer.address) };
    }
    const answer = await this.records.createPlace({
      organizationId,
      place: {
        organizationId,
        addressId: this.#address.id,
        label: label.trim(),
        kind: CrmPlaceKind.WAREHOUSE,
        defaultStopType: CrmStopType.ANY,
        status: CrmRecordStatus.ACTIVE,
      },
    });
    this.#place = { input: placeInput, id: idOf(answer.place) };
    this.onPlaceCreated();
    return this.#place.id;
  }
}

function idOf(record: { id: string } | undefined): string {
  if (!record?.id) throw new FacilitySetupError("The platform has made no record");
  return record.id;
}

const withPool = (facility: Facility, pool: FacilityCapacityPool | undefined): Facility =>
  pool
    ? { ...facility, capacityPools: facility.capacityPools.map((held) => (held.id === pool.id ? pool : held)) }
    : facility;

/** One setup for as long as the page is there, so that a dialog that was closed half-way goes on too. */
export function useFacilitySiteSetup(): FacilitySiteSetup {
  const queryClient = useQueryClient();
  const { createFacility, updateFacility, upsertCapacityPool, archiveFacility } = useFacilitySetupMutations();
  const setup = {
    createFacility: createFacility.mutateAsync,
    updateFacility: updateFacility.mutateAsync,
    upsertCapacityPool: upsertCapacityPool.mutateAsync,
    archiveFacility: archiveFacility.mutateAsync,
  };
  return useState(
    () =>
      new FacilitySiteSetup(setup, crm, () => {
        // Names the service but no method and leaves the cardinality open, so finite and infinite
        // CRM queries alike become stale.
        const queryKey = createConnectQueryKey({ schema: CrmService, cardinality: undefined });
        queryClient.invalidateQueries({ queryKey });
      }),
  )[0];
}
