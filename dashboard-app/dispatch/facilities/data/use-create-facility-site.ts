/*
 * Creates an address, a place and a facility in turn, each from the id of the one before, and then
 * saves the settings that the create call doesn't carry. Every created id is remembered under the
 * input it came from, so a second attempt after a failure reuses the finished steps and makes no
 * duplicates. A saved place skips the first two steps. The memory lives in a ref of the hook, so
 * it lasts as long as the component that calls the hook, and it is emptied once a site is
 * complete.
 */
import { create } from "@bufbuild/protobuf";
import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { useFleetCrmMutations } from "#app/fleet/partners";
import {
  type FacilitySiteForm,
  facilitySiteRequest,
  invalidateFacilities,
  readFacility,
  saveFacilityDocks,
  saveFacilitySite,
  useCreateFacility,
} from "#app/orders/facilities";
import {
  AddressValidationStatus,
  CrmAddressSchema,
  CrmPlaceKind,
  CrmPlaceSchema,
  CrmRecordStatus,
  CrmStopType,
} from "#sdk/gen/crm/v1/crm_pb";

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

const DEFAULT_POOL_NAME = "Docks";

/**
 * Rejects a missing record and an empty id alike. It runs before the id is remembered, so a later
 * attempt makes the record again instead of building on nothing.
 */
function idOf(record: { id: string } | undefined): string {
  if (!record?.id) throw new Error("The platform has made no record");
  return record.id;
}

/**
 * Sets up a new site in several steps. An attempt that failed half-way goes on where it stopped, as long as the page is there,
 * also after its dialog was closed.
 */
export function useCreateFacilitySite() {
  const queryClient = useQueryClient();
  const { createAddress, createPlace } = useFleetCrmMutations();
  const createFacility = useCreateFacility();
  /** What earlier attempts have made already, by the input that they made it from. */
  const made = useRef(new Map<string, string>());

  // Runs make only for an input it has no id for. The first call with ["site", "p1"] creates the
  // facility and gives isNew true; the same call in a later attempt gives the stored id and isNew
  // false.
  async function once(input: unknown, make: () => Promise<{ id: string } | undefined>) {
    const key = JSON.stringify(input);
    const known = made.current.get(key);
    if (known) return { id: known, isNew: false };
    const id = idOf(await make());
    // Reached only when make has succeeded, so a rejected request leaves no entry and is sent
    // again next time.
    made.current.set(key, id);
    return { id, isNew: true };
  }

  async function ensurePlace({ label, address, savedPlaceId }: SiteEntry, organizationId: string): Promise<string> {
    if (!organizationId) throw new Error("There is no organization");
    if (savedPlaceId) return savedPlaceId;
    const googlePlaceId = address.googlePlaceId.trim();
    // The organization is part of the key, so the same address entered for another organization
    // gets its own record.
    const { id: addressId } = await once([organizationId, address], async () => {
      // Text is trimmed on the way out, and the country is put in capitals: " at " is sent as
      // "AT", an empty one as "DE". The address counts as validated only when it has a Google
      // place id.
      const record = create(CrmAddressSchema, {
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
      });
      return (await createAddress.mutateAsync({ organizationId, address: record })).address;
    });
    // The address id in the key ties the place to its address: a corrected address also leads to a
    // new place. The label is trimmed in the key too, so added spaces alone don't make a second
    // one.
    const place = await once([organizationId, addressId, label.trim()], async () => {
      const record = create(CrmPlaceSchema, {
        organizationId,
        addressId,
        label: label.trim(),
        kind: CrmPlaceKind.WAREHOUSE,
        defaultStopType: CrmStopType.ANY,
        status: CrmRecordStatus.ACTIVE,
      });
      return (await createPlace.mutateAsync({ organizationId, place: record })).place;
    });
    return place.id;
  }

  return async (entry: SiteEntry, organizationId: string, form: FacilitySiteForm): Promise<void> => {
    const { site, docks } = facilitySiteRequest(form);
    const placeId = await ensurePlace(entry, organizationId);
    // Only the place is in the key, not the form. Settings changed between two attempts therefore
    // don't create a second facility; the save below brings them in.
    const { id, isNew } = await once(["site", placeId], () =>
      createFacility.mutateAsync({
        placeId,
        timeZone: site.timeZone,
        operatingWindows: site.operatingWindows,
        arrivalGraceMinutes: site.arrivalGraceMinutes,
        defaultPoolName: DEFAULT_POOL_NAME,
        defaultConcurrentCapacity: docks.concurrentCapacity,
        defaultSlotDurationMinutes: docks.slotDurationMinutes,
        defaultBookingMode: docks.bookingMode,
      }),
    );
    // The create call takes the capacity, slot length and booking mode, but no dock names or
    // buffer.
    const hasMoreDocks = docks.resourceNames.length > 0 || docks.bufferMinutes > 0;
    // A facility from an earlier attempt is always saved again, as the form may have changed
    // since. A new one needs this only for extra dock settings or date exceptions.
    if (!isNew || hasMoreDocks || site.dateExceptions.length > 0) {
      const facility = await readFacility(id);
      // The docks are saved on the facility that the site save returns, so the two saves can't run
      // side by side.
      await saveFacilityDocks(await saveFacilitySite(facility, form), form);
    }
    // The next site is another one, wherever it is.
    made.current.clear();
    // Not awaited: the caller is done once the site is saved, without waiting for the lists to
    // reload.
    void invalidateFacilities(queryClient);
  };
}
