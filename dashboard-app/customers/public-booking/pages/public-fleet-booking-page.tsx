/*
 * Draws the full booking page of a fleet: header, form, price, contact and, on wide screens, a map
 * beside them. The booking surface holds the state, and the map, the summary and the footer all
 * read from that one object. An invitation token adds a claim, which is offered above the form and
 * again after submitting. Once a booking is submitted, the confirmation takes the place of the
 * whole layout.
 */
import { useState } from "react";
import {
  type BookingPresentation,
  type FleetBookingPageView,
  isCompleteBookingContent,
} from "#app/customers/booking-pages";
import { useFleetCustomerClaim } from "#app/customers/claims";
import { BookingLayout, OrderRouteMap } from "#app/order-creation/components";
import { useIsDesktopBreakpoint } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { BookingConfirmation } from "../components/booking-confirmation";
import { BookingFlowFooter } from "../components/booking-flow-footer";
import { BookingPriceEstimate } from "../components/booking-price-estimate";
import { BookingSections } from "../components/booking-sections";
import { BookingSummary } from "../components/booking-summary";
import { type BookingFleet, BusinessConnectBanner } from "../components/business-connect-banner";
import { InviteClaimBanner, InvitePostSubmitCard } from "../components/invite-claim-banner";
import { PublicBookingHeader } from "../components/public-booking-header";
import { StopPinDialog } from "../components/stop-pin-dialog";
import { type BookingSurface, useBookingSurface } from "../data/use-booking-surface";
import { useLeaveForCarrierDashboard } from "../data/use-carrier-dashboard";

type PublicFleetBookingPageProps = {
  locale: string;
  slug: string;
  initialBookingPage: FleetBookingPageView;
  /** Of an invitation with which a business has come. */
  inviteToken?: string | undefined;
  connectRequested: boolean;
  presentation: BookingPresentation;
  /** The page stands on the fleet's own host, outside of the dashboard. */
  tenantHost?: boolean;
};

/** The page on which anybody prices and orders a transport with a fleet. */
export function PublicFleetBookingPage(props: PublicFleetBookingPageProps) {
  // An empty token stands for a visit without an invitation. The page then shows the banner for
  // connecting a business in place of the one for claiming the invitation.
  const { locale, slug, initialBookingPage: page, inviteToken = "", connectRequested, presentation } = props;
  const { tenantHost = false } = props;
  // The map reports through onPlaceSupportChange whether stops can be placed on it. Until it does,
  // no address asks for its exact spot by itself.
  const [canPlaceStops, setCanPlaceStops] = useState(false);
  const isWide = useIsDesktopBreakpoint();
  const surface = useBookingSurface({
    slug,
    initialBookingPage: page,
    locale,
    presentation,
    // Passed as a function, so the form asks at the moment the stops change. Both conditions
    // count, because the map is drawn on wide screens alone, and its last report may outlive it
    // when the window gets narrow.
    autoOpenStopPin: () => isWide && canPlaceStops,
  });
  const { booking } = surface;
  const invitation = useFleetCustomerClaim({ token: inviteToken, active: connectRequested });
  // An accepted invitation leads away by itself on the fleet's own host alone. Inside the
  // dashboard, this effect leaves the customer on the page.
  const isAccepted = tenantHost && invitation.status === "success";
  useLeaveForCarrierDashboard(isAccepted, tenantHost, invitation.acceptedLink?.fleetOrganizationId);

  // The form has trimmed both addresses, so spaces alone do not bring up the summary under the
  // map.
  const isRouteKnown = booking.pickupAddress !== "" && booking.dropoffAddress !== "";
  const fleetName = page.title;
  const fleet: BookingFleet = { slug, fleetName, fleetOrganizationId: page.organizationId, tenantHost };
  // One set of props for both places that deal with the invitation: the banner before the booking
  // and the card after it.
  const invite = { invitation, token: inviteToken, locale, fleet };

  // The width decides where things stand. On wide screens the summary sits under the map once both
  // ends of the route are known, and pins are handled on the map. On narrow ones no map prop is
  // passed at all, the summary follows the sections, and the dialog handles the pins. In a funnel,
  // the narrow summary waits for the final step; without a funnel, isFinalStep reads as undefined,
  // which is not false, so the summary is there from the start.
  return (
    <div className="min-h-dvh bg-trovela-creme text-trovela-navy">
      <PublicBookingHeader fleetName={fleetName} logoUrl={page.logoUrl} />
      {booking.submittedBooking ? (
        <main className="px-4 py-10">
          <BookingConfirmation booking={booking.submittedBooking} onNewBooking={surface.startAnew}>
            {inviteToken && <InvitePostSubmitCard {...invite} />}
          </BookingConfirmation>
        </main>
      ) : (
        <BookingLayout
          contentClassName="px-4 py-6 sm:px-8"
          {...(isWide && {
            map: (
              <div className="flex h-full flex-col">
                <div className="min-h-0 flex-1">
                  <OrderRouteMap
                    stops={booking.stops}
                    onChange={booking.handleStopsChange}
                    placedStopId={booking.pinStopId}
                    onPlace={booking.openStopPin}
                    onPlaceSupportChange={setCanPlaceStops}
                  />
                </div>
                {isRouteKnown && (
                  <div className="border-trovela-creme-dark border-t bg-white p-6">
                    <PageSummary surface={surface} presentation={presentation} />
                  </div>
                )}
              </div>
            ),
          })}
          footer={<PageFooter surface={surface} locale={locale} accentColor={page.accentColor} />}
        >
          <main className="mx-auto flex w-full max-w-180 flex-col gap-4">
            <div>
              {/* Without a logo, the name already stands in the header. */}
              <h1 className={cn("font-semibold text-2xl", !page.logoUrl && "sr-only")}>{page.title}</h1>
              {page.intro && <p className="whitespace-pre-line text-lg">{page.intro}</p>}
            </div>
            {inviteToken ? (
              <InviteClaimBanner {...invite} connectRequested={connectRequested} />
            ) : (
              <BusinessConnectBanner {...fleet} />
            )}
            <BookingSections surface={surface} presentation={presentation} twoColumns />
            {!isWide && surface.funnel?.isFinalStep !== false && (
              <div className="rounded-2xl bg-white p-5">
                <PageSummary surface={surface} presentation={presentation} />
              </div>
            )}
            <FleetContact page={page} />
          </main>
          {!isWide && <StopPinDialog booking={booking} />}
        </BookingLayout>
      )}
    </div>
  );
}

type SurfaceProps = { surface: BookingSurface };

function PageSummary({ surface, presentation }: SurfaceProps & { presentation: BookingPresentation }) {
  const { booking, transport, quote } = surface;
  // Extras are counted only if the content is complete and the fleet has some to offer. A count of
  // 0 thus means that none was chosen, while undefined means that there was no choice.
  const offersExtras = isCompleteBookingContent(presentation.content) && Boolean(transport.extras.data?.length);
  return (
    <BookingSummary
      booking={booking}
      vehicleName={transport.selectedVehicle?.name}
      extrasCount={offersExtras ? Object.keys(booking.extrasState.selected).length : undefined}
      quote={quote}
    />
  );
}

function PageFooter({ surface, locale, accentColor }: SurfaceProps & { locale: string; accentColor: string }) {
  const t = useTranslations("fleetBookingPage.public.estimate");
  // When there is no price, quote.ready picks the hint: if all details are known, the price is
  // unavailable; otherwise the customer is told the general hint. The breakdown is left out here,
  // unlike on the card.
  const { quote, booking, funnel } = surface;
  return (
    <div className="mx-auto flex w-full max-w-196 flex-wrap items-center justify-end gap-x-6 gap-y-3 px-4 py-3 sm:px-8">
      {quote.enabled && (
        <div className="min-h-11 min-w-0 flex-1 basis-52 content-center">
          <BookingPriceEstimate
            locale={locale}
            state={quote}
            fallbackHint={quote.ready ? t("unavailable") : t("hint")}
            compact
            withBreakdown={false}
          />
        </div>
      )}
      <BookingFlowFooter isSubmitting={booking.isSubmitting} accentColor={accentColor} funnel={funnel} />
    </div>
  );
}

function FleetContact({ page: { contactEmail, contactPhone } }: { page: FleetBookingPageView }) {
  const t = useTranslations("fleetBookingPage.public.contact");
  // Without an email or a phone number, the question would lead nowhere, so the whole paragraph is
  // dropped.
  if (!contactEmail && !contactPhone) return null;
  const link = "font-medium text-trovela-navy underline-offset-4 hover:underline";
  // The tel link keeps digits and plus signs only, so "+00 (12) 34-56" becomes "+00123456", while
  // the visible number is formatted and stays left to right in languages written the other way.
  // The email is encoded so that characters such as "?" or "&" remain part of the address and do
  // not start further mail fields.
  return (
    <p className="flex flex-wrap gap-x-3 gap-y-1 text-sm text-trovela-grey">
      {t("questions")}
      {contactPhone && (
        <a href={`tel:${contactPhone.replace(/[^+\d]/g, "")}`} className={link}>
          <span dir="ltr">{formatPhoneNumber(contactPhone)}</span>
        </a>
      )}
      {contactEmail && (
        <a href={`mailto:${encodeURIComponent(contactEmail)}`} className={link}>
          {contactEmail}
        </a>
      )}
    </p>
  );
}
