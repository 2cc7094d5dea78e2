/*
 * Binds each service of the schema to the functions that answer it. Every factory takes the same
 * backend and returns an object of methods, and where several areas of the code answer one
 * service, their objects are spread into one. Within such a merge a later spread silently replaces
 * a method of the same name. Methods that no object supplies are answered as unimplemented by
 * Connect itself, and services without a line here reach the handler's fallback.
 */
import type { ConnectRouter } from "@connectrpc/connect";
import {
  ConversationService,
  InboxService,
  MessagingService,
  NotificationService,
  OrderIntakeService,
} from "#sdk/gen/communications/v1/chat_services_pb";
import { ExternalTransportService } from "#sdk/gen/communications/v1/external_transport_services_pb";
import { ShipmentNotificationService } from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { CrmService } from "#sdk/gen/crm/v1/crm_pb";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { Cloud4LogService } from "#sdk/gen/documents/v1/cloud4log_pb";
import { ConsignmentLinkService, ConsignmentService } from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { FacilityService } from "#sdk/gen/facilities/v1/facilities_pb";
import { MarketplaceBookingService } from "#sdk/gen/orders/v1/marketplace_booking_pb";
import {
  FleetBookingPageService,
  FleetCustomerService,
  OrderService,
  TransportCompanyService,
} from "#sdk/gen/orders/v1/order_pb";
import { SeriesService } from "#sdk/gen/orders/v1/series_pb";
import { TenderInvitationService } from "#sdk/gen/orders/v1/tender_pb";
import { TourService } from "#sdk/gen/orders/v1/tour_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { FleetInvoiceService } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { IdentityVerificationService } from "#sdk/gen/payments/v1/identity_verification_pb";
import { InvoicingService } from "#sdk/gen/payments/v1/invoicing_pb";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { FleetReliabilityService } from "#sdk/gen/payments/v1/reliability_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { CarrierCostingService } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { FleetPricingService } from "#sdk/gen/pricing/v1/pricing_pb";
import { MissionService } from "#sdk/gen/promotions/v1/missions_pb";
import { PromotionService } from "#sdk/gen/promotions/v1/promotions_pb";
import { ReferralService } from "#sdk/gen/referrals/v1/referrals_pb";
import { FleetFreightService } from "#sdk/gen/vehicles/v1/freight_pb";
import {
  DriverVehicleService,
  FleetEnergyService,
  FleetTelemetryService,
  FleetVehicleDamageService,
  FleetVehicleDocumentService,
  FleetVehicleInspectionService,
  FleetVehicleService,
  VehicleCatalogService,
  VehicleService,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { admissionMethods } from "../admission";
import { payoutAccountMethods } from "../admission/payout-accounts";
import { arrivalMethods } from "../analytics/arrivals";
import { facilityVisitMethods } from "../analytics/facility-visits";
import { orderAnalyticsMethods } from "../analytics/order-analytics";
import { reliabilityMethods } from "../analytics/reliability";
import type { Backend } from "../backend";
import { conversationMethods } from "../chat/conversation-service";
import { messagingMethods } from "../chat/messaging-service";
import { consignmentLinkMethods, consignmentMethods } from "../consignments";
import { crmMethods } from "../crm/crm-service";
import { dispatchMethods } from "../dispatch/dispatch-service";
import { cloud4logMethods } from "../documents/cloud4log-service";
import { documentMethods } from "../documents/document-service";
import { driverDocumentMethods } from "../drivers/driver-documents";
import { facilityMethods } from "../facilities/facility-service";
import { identityVerificationMethods } from "../identity/identity-verification-service";
import { orderIntakeMethods } from "../intake/order-intake-service";
import { documentIssuerMethods } from "../invoicing/document-issuer";
import { fleetInvoiceMethods } from "../invoicing/fleet-invoice-service";
import { laneSubcontractorMethods } from "../marketplace/lane-subcontractors";
import { partnerLinkMethods } from "../marketplace/partner-links";
import { tenderMethods } from "../marketplace/tender-service";
import { inboxMethods } from "../notifications/inbox-service";
import { notificationMethods } from "../notifications/notification-service";
import { shipmentNotificationMethods } from "../notifications/shipment-notification-service";
import { externalTransportMethods } from "../orders/external-transport";
import { guestBookingMethods } from "../orders/guest-bookings";
import { orderMethods } from "../orders/order-service";
import { bookingPageFitMethods } from "../partners/booking-page-service";
import { fleetBookingMethods } from "../partners/fleet-booking-service";
import { fleetCustomerMethods } from "../partners/fleet-customer-service";
import { transportCompanyMethods } from "../partners/transport-company-service";
import { fleetBillingMethods } from "../payments/fleet-billing-service";
import { invoicingMethods } from "../payments/invoicing-service";
import { paymentMethods } from "../payments/payment-service";
import { payoutMethods } from "../payments/payout-service";
import { platformAccountMethods } from "../payments/platform-account";
import { statementMethods } from "../payments/statement-service";
import { walletMethods } from "../payments/wallet-service";
import { carrierCostingMethods } from "../pricing/carrier-costing-service";
import { fleetPricingMethods } from "../pricing/fleet-pricing-service";
import { bannerMethods } from "../promotions/banner-service";
import { missionMethods } from "../promotions/mission-service";
import { referralMethods } from "../referrals/referral-service";
import { seriesMethods } from "../series/series-service";
import { supportMethods } from "../support/support-service";
import { withTmsDocuments } from "../tms/tms-documents";
import { driverHoursMethods } from "../tours/driver-hours";
import { tourDocumentMethods } from "../tours/tour-documents";
import { tourOptimizationMethods } from "../tours/tour-revisions";
import { tourMethods } from "../tours/tour-service";
import { driverVehicleMethods } from "../vehicles/driver-vehicle-service";
import { energyMethods } from "../vehicles/energy-service";
import { fleetVehicleMethods } from "../vehicles/fleet-vehicle-service";
import { freightMethods } from "../vehicles/freight-service";
import { telemetryMethods } from "../vehicles/telemetry-service";
import { damageMethods, inspectionMethods, vehicleDocumentMethods } from "../vehicles/vehicle-care-services";
import { vehicleCatalogMethods, vehicleTypeMethods } from "../vehicles/vehicle-service";

/** The services that are built. A new one adds a line here; each stands here once, because a second line replaces the first. */
export function registerServices(router: ConnectRouter, backend: Backend): void {
  // Called once and used twice: its orders half goes into OrderService and its crm half into
  // CrmService further down.
  const partnerLinks = partnerLinkMethods(backend);
  // Six objects make up this service, so a method of it may live with the orders, the marketplace,
  // the partners or the analytics. Before adding one, make sure that no other object here has a
  // method of that name, because the later spread would win without an error.
  router.service(OrderService, {
    ...orderMethods(backend),
    ...laneSubcontractorMethods(backend),
    ...partnerLinks.orders,
    ...bookingPageFitMethods(backend),
    ...orderAnalyticsMethods(backend),
    ...arrivalMethods(backend),
  });
  router.service(ExternalTransportService, externalTransportMethods(backend));
  // The methods come from the guest bookings in the orders folder, not from the marketplace
  // folder.
  router.service(MarketplaceBookingService, guestBookingMethods(backend));
  router.service(TourService, tourMethods(backend));
  router.service(SeriesService, seriesMethods(backend));
  // Driver hours and tour optimization are implemented beside the tours, but the schema has
  // clients call them on DispatchService, so they are merged in here and not at TourService.
  router.service(DispatchService, {
    ...dispatchMethods(backend),
    ...driverHoursMethods(backend),
    ...tourOptimizationMethods(backend),
  });
  // The schema files tenders under orders, while their code is in the marketplace folder.
  router.service(TenderInvitationService, tenderMethods(backend));
  router.service(TransportCompanyService, transportCompanyMethods(backend));
  router.service(FleetCustomerService, fleetCustomerMethods(backend));
  router.service(FleetBookingPageService, fleetBookingMethods(backend));
  // The second half of the partner links. A name that it shared with crmMethods would be answered
  // by the partner links, since they are spread last.
  router.service(CrmService, { ...crmMethods(backend), ...partnerLinks.crm });
  router.service(ConsignmentService, consignmentMethods(backend));
  router.service(ConsignmentLinkService, consignmentLinkMethods(backend));
  // Visits are worked out in the analytics folder but called on the same service as the facilities
  // themselves.
  router.service(FacilityService, { ...facilityMethods(backend), ...facilityVisitMethods(backend) });
  // The document methods are merged first and then handed to withTmsDocuments as one object, so it
  // sees those of the tours as well. A set spread around its result instead of inside the argument
  // would not pass through it.
  router.service(
    DocumentService,
    withTmsDocuments(backend, { ...documentMethods(backend), ...tourDocumentMethods(backend) }),
  );
  router.service(Cloud4LogService, cloud4logMethods(backend));
  // This service and the catalog below take their methods from the same module, but from two
  // separate factories, so a method added to one does not appear in the other.
  router.service(VehicleService, vehicleTypeMethods(backend));
  router.service(VehicleCatalogService, vehicleCatalogMethods(backend));
  router.service(FleetVehicleService, fleetVehicleMethods(backend));
  router.service(FleetFreightService, freightMethods(backend));
  router.service(FleetTelemetryService, telemetryMethods(backend));
  router.service(FleetEnergyService, energyMethods(backend));
  // Damages, inspections and vehicle documents share one module, vehicle-care-services, yet are
  // three services in the schema, so each gets its own registration.
  router.service(FleetVehicleDamageService, damageMethods(backend));
  router.service(FleetVehicleInspectionService, inspectionMethods(backend));
  router.service(FleetVehicleDocumentService, vehicleDocumentMethods(backend));
  router.service(DriverVehicleService, driverVehicleMethods(backend));
  router.service(FleetPricingService, fleetPricingMethods(backend));
  router.service(CarrierCostingService, carrierCostingMethods(backend));
  // The schema counts reliability among the payments, while the answers come from the analytics
  // folder.
  router.service(FleetReliabilityService, reliabilityMethods(backend));
  router.service(MissionService, missionMethods(backend));
  // Only the banner methods stand behind this service; a promotion method that they lack is
  // answered as unimplemented until it is added to them or merged in here.
  router.service(PromotionService, bannerMethods(backend));
  router.service(ReferralService, referralMethods(backend));
  router.service(PaymentService, paymentMethods(backend));
  router.service(WalletService, walletMethods(backend));
  // payoutAccountMethods returns a group of methods under "payouts", and only that group is
  // spread. Spreading the whole result would add a property named "payouts" and leave the methods
  // themselves out.
  router.service(PayoutService, { ...payoutMethods(backend), ...payoutAccountMethods(backend).payouts });
  router.service(OnboardingService, {
    ...admissionMethods(backend),
    ...platformAccountMethods(backend),
    ...driverDocumentMethods(backend),
    ...driverDocumentMethods(backend),
    ...platformAccountMethods(backend),
  });
  router.service(FleetBillingService, fleetBillingMethods(backend));
  // Invoices, the issuer of documents and statements each have a module of their own but are
  // called on one service. Each name should come from one of the three only, since a later spread
  // hides an earlier one.
  router.service(InvoicingService, {
    ...invoicingMethods(backend),
    ...documentIssuerMethods(backend),
    ...statementMethods(backend),
  });
  router.service(FleetInvoiceService, fleetInvoiceMethods(backend));
  router.service(IdentityVerificationService, identityVerificationMethods(backend));
  router.service(NotificationService, notificationMethods(backend));
  router.service(ShipmentNotificationService, shipmentNotificationMethods(backend));
  router.service(OrderIntakeService, orderIntakeMethods(backend));
  router.service(InboxService, inboxMethods(backend));
  // As with the partner links, one call supplies two services: the conversations half goes to
  // ConversationService and the messages half to MessagingService. Both halves therefore come from
  // the same instance.
  const support = supportMethods(backend);
  // Support is spread last, so for a name that both sides have, the support method answers and the
  // ordinary chat method is never reached. The same holds for the messages below.
  router.service(ConversationService, { ...conversationMethods(backend), ...support.conversations });
  router.service(MessagingService, { ...messagingMethods(backend), ...support.messages });
}
