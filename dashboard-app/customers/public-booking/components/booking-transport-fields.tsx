/*
 * Connects the shared vehicle and goods picker, and below it the list of extras, to the state of a
 * public booking. Choices go straight back through the booking's handlers, while `transport`
 * supplies what can be chosen and how well the goods fit. Extras depend on the vehicle, so their
 * list appears only once one is selected. Messages about missing input wait for the first attempt
 * to submit.
 */
import { type BookingContent, isCompleteBookingContent } from "#app/customers/booking-pages";
import { shipmentFitHint, TransportSection, useVehiclePickerLabels } from "#app/order-creation/components";
import { ExtrasList, useExtrasLabels } from "#app/order-creation/pricing";
import { useTranslations } from "#ui/environment";
import type { BookingTransport } from "../data/use-booking-transport";
import type { PublicBooking } from "../data/use-public-booking-form";

type BookingTransportFieldsProps = { booking: PublicBooking; transport: BookingTransport; content: BookingContent };

/** With which vehicle the goods travel, what they are, and what else is wanted. */
export function BookingTransportFields({ booking, transport, content }: BookingTransportFieldsProps) {
  const t = useTranslations("fleetBookingPage.public");
  const labels = useExtrasLabels();
  const { bookingPage, transportRequirement, selectedVehicleTypeId, handleVehicleTypeSelect, shipmentIssue } = booking;
  const { vehicleCards, isLoadingVehicleTypes, fit, categories, vehicleLayout, extras } = transport;
  // Without a contact address the fit hint gets no way to request a quote; with one, the request
  // opens a mail to it.
  const contactEmail = bookingPage?.contactEmail;
  const isChecked = booking.hasAttemptedSubmit;
  // Only a finished, empty list hides the extras. While loading, `data` is undefined and its
  // length is not 0, so the list can show that it loads; after an error it is shown as well.
  // Content that is not complete never offers extras.
  const offersExtras = isCompleteBookingContent(content) && (extras.isError || extras.data?.length !== 0);
  // An empty vehicle id is passed on as null, meaning no selection. The two issues surface in
  // different places: "shipmentRequired" goes to the picker as the shipment's error, while
  // "vehicleRequired" is rendered as an alert inside the section. The layout falls back to the
  // carousel until `vehicleLayout` is known.
  return (
    <div className="flex flex-col gap-6">
      <TransportSection
        variant="section"
        mode={transportRequirement.vehicleRequired ? "vehicle" : "items"}
        vehicles={vehicleCards}
        selectedVehicle={selectedVehicleTypeId || null}
        onVehicleSelect={handleVehicleTypeSelect}
        isLoadingVehicles={isLoadingVehicleTypes}
        vehicleLabels={useVehiclePickerLabels()}
        vehicleLayout={vehicleLayout ?? "carousel"}
        shipment={{
          categories,
          fleetCatalog: bookingPage?.itemCatalog ?? undefined,
          goodsProfile: booking.goodsProfile,
          onGoodsProfileChange: booking.setGoodsProfile,
          isChecked,
          error: isChecked && shipmentIssue === "shipmentRequired" ? t("errors.shipmentRequired") : undefined,
          fitHint: shipmentFitHint({
            fit,
            selectedVehicle: selectedVehicleTypeId || null,
            vehicles: vehicleCards,
            onSelectVehicle: handleVehicleTypeSelect,
            onRequestQuote: contactEmail
              ? () => window.location.assign(`mailto:${encodeURIComponent(contactEmail)}`)
              : undefined,
          }),
        }}
      >
        {isChecked && shipmentIssue === "vehicleRequired" && (
          <p role="alert" className="text-destructive text-sm">
            {t("errors.vehicleRequired")}
          </p>
        )}
      </TransportSection>
      {offersExtras && selectedVehicleTypeId && (
        <div>
          <p aria-hidden="true" className="mb-1 font-semibold text-sm">
            {t("extras.title")}
          </p>
          <ExtrasList
            extras={extras.data}
            isLoading={extras.isLoading}
            isError={extras.isError}
            state={booking.extrasState}
            onChange={booking.setExtrasState}
            labels={labels}
          />
        </div>
      )}
    </div>
  );
}
