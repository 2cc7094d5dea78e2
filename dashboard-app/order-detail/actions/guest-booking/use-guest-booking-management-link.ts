import { createClient } from "@connectrpc/connect";
import { useRef } from "react";
import { orderTransport, useDashboardPlatform } from "#app/runtime";
import { MarketplaceBookingService } from "#sdk/gen/orders/v1/marketplace_booking_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const bookings = createClient(MarketplaceBookingService, orderTransport);
const LOCAL_HOSTS = ["localhost", "127.0.0.1"];

/** Checks the address of a booking page, which has to be protected outside this machine. */
export function bookingManagementUrl(address: string, anchor = ""): URL {
  const url = new URL(address);
  const isLocal = url.protocol === "http:" && LOCAL_HOSTS.includes(url.hostname);
  if (url.protocol !== "https:" && !isLocal) throw new Error("Invalid booking management URL");
  if (anchor) url.hash = anchor;
  return url;
}

/** Opens the page where a guest looks after his booking; null for orders that no guest has booked. */
export function useGuestBookingManagementLink(bookingRequestId: string): ((anchor?: string) => Promise<void>) | null {
  const t = useTranslations("orderHandling");
  const locale = useLocale();
  const platform = useDashboardPlatform();
  const isOpening = useRef(false);
  if (!bookingRequestId) return null;
  return async (anchor) => {
    if (isOpening.current) return;
    isOpening.current = true;
    try {
      const { url } = await bookings.getAccountGuestBookingManagementLink({
        bookingRequestId,
        locale: locale.startsWith("de") ? "de" : "en",
      });
      await platform.openExternal(bookingManagementUrl(url, anchor));
    } catch {
      toast.error(t("openBookingFailed"));
    } finally {
      isOpening.current = false;
    }
  };
}
