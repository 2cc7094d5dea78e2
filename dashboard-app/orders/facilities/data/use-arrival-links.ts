import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { useState } from "react";
import { platformDate, resolveDashboardOrigin } from "#app/runtime";
import type { FacilityBooking } from "#sdk/gen/facilities/v1/facilities_pb";
import { useLocale } from "#ui/environment";
import { arrivalGrantExpiry } from "../rules/facility-booking";
import type { useFacilityBookingActions } from "./use-facility-operations";

type Attempt = { idempotencyKey: string; expiresAt: Date; link?: string };
type CreateGrant = ReturnType<typeof useFacilityBookingActions>["createArrivalGrant"]["mutateAsync"];

/**
 * The links that have been made for drivers. A booking gets one and keeps it, however often somebody asks, until it has run
 * out, was revoked, or is for another time.
 */
export function useArrivalLinks(createGrant: CreateGrant) {
  const locale = useLocale();
  const [attempts] = useState(() => new Map<string, Attempt>());

  function attemptFor(booking: FacilityBooking): Attempt | undefined {
    const now = platformDate();
    const held = attempts.get(booking.id);
    if (held && held.expiresAt > now) return held;
    const expiresAt = arrivalGrantExpiry(booking, now);
    if (!expiresAt) return undefined;
    const attempt = { idempotencyKey: crypto.randomUUID(), expiresAt };
    attempts.set(booking.id, attempt);
    return attempt;
  }

  return {
    known: ({ id }: FacilityBooking): string | undefined => {
      const held = attempts.get(id);
      return held && held.expiresAt > platformDate() ? held.link : undefined;
    },
    forget: ({ id }: FacilityBooking) => attempts.delete(id),
    /** The link, which counts as given only once `keep` is called. */
    async request(booking: FacilityBooking): Promise<{ link: string; keep: () => void }> {
      const attempt = attemptFor(booking);
      if (!attempt) throw new Error("The booking lies too far back for a link");
      const { accessToken } = await createGrant({
        facilityId: booking.facilityId,
        bookingId: booking.id,
        expiresAt: timestampFromDate(attempt.expiresAt),
        idempotencyKey: attempt.idempotencyKey,
      });
      if (!accessToken) throw new Error("The platform gave no access token");
      const link = `${resolveDashboardOrigin()}/${locale}/facility-arrival#${encodeURIComponent(accessToken)}`;
      return {
        link,
        keep: () => {
          attempt.link = link;
        },
      };
    },
  };
}

export type ArrivalLinks = ReturnType<typeof useArrivalLinks>;
