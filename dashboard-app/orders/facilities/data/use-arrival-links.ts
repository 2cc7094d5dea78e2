/*
 * Makes the links that drivers open and remembers them per booking while the component is mounted.
 * A request asks the platform for an access token and stores the finished link with its expiry;
 * later lookups return it until that time or until it is forgotten. The store is one object in
 * state that is changed in place, which by itself triggers no render.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { useState } from "react";
import { platformDate, resolveDashboardOrigin } from "#app/runtime";
import type { FacilityBooking } from "#sdk/gen/facilities/v1/facilities_pb";
import { useLocale } from "#ui/environment";
import { arrivalGrantExpiry } from "../rules/facility-booking";
import type { useFacilityBookingActions } from "./use-facility-operations";

type CreateGrant = ReturnType<typeof useFacilityBookingActions>["createArrivalGrant"]["mutateAsync"];

/**
 * The links that have been made for drivers. A booking gets one and keeps it, however often somebody asks, until it has run
 * out, was revoked, or is for another time.
 */
export function useArrivalLinks(createGrant: CreateGrant) {
  const locale = useLocale();
  const [made] = useState(() => ({ links: new Map<string, { link: string; expiresAt: Date }>(), round: 0 }));

  return {
    known({ id }: FacilityBooking): string | undefined {
      const held = made.links.get(id);
      return held && held.expiresAt > platformDate() ? held.link : undefined;
    },
    forget({ id }: FacilityBooking): void {
      made.links.delete(id);
      made.round++;
    },
    async request(booking: FacilityBooking): Promise<string> {
      // Hangs on the end of the slot and not on the moment of the click, so asking twice sends the
      // same grant until the booking moves or the round goes up.
      const expiresAt = arrivalGrantExpiry(booking, platformDate());
      if (!expiresAt) throw new Error("The booking lies too far back for a link");
      const { accessToken } = await createGrant({
        facilityId: booking.facilityId,
        bookingId: booking.id,
        expiresAt: timestampFromDate(expiresAt),
        round: made.round,
      });
      if (!accessToken) throw new Error("The platform gave no access token");
      // The token sits behind the hash, which browsers keep out of the request to the server.
      const link = `${resolveDashboardOrigin()}/${locale}/facility-arrival#${encodeURIComponent(accessToken)}`;
      made.links.set(booking.id, { link, expiresAt });
      return link;
    },
  };
}

export type ArrivalLinks = ReturnType<typeof useArrivalLinks>;
