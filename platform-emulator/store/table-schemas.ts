import { CannedReplySchema } from "#sdk/gen/communications/v1/canned_replies_pb";
import { ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";
import { MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import {
  NotificationContactPointSchema,
  NotificationPreferenceSchema,
  NotificationSchema,
} from "#sdk/gen/communications/v1/notifications_pb";
import {
  ArrivalNoticeSchema,
  ShipmentNotificationProfileSchema,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { CrmAccountSchema, CrmAddressSchema, CrmContactSchema, CrmPlaceSchema } from "#sdk/gen/crm/v1/crm_pb";
import {
  DriverStateSchema,
  OperatingAreaSettingsSchema,
  OrderActivityEventSchema,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  ConsignmentAttachmentSchema,
  ConsignmentRevisionSchema,
  ConsignmentSchema,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentSchema } from "#sdk/gen/documents/v1/documents_pb";
import { FacilityBookingSchema, FacilitySchema } from "#sdk/gen/facilities/v1/facilities_pb";
import {
  EstimateOrderPriceRequestSchema,
  EstimateOrderPriceResponseSchema,
  FavoriteTransportCompanySchema,
  FleetBookingPageSchema,
  FleetCustomerLinkSchema,
  IntakeTourChangeSchema,
  OrderDocumentAttachmentSchema,
  OrderIssueSchema,
  OrderRatingSchema,
  OrderRouteProgressSchema,
  OrderRouteRevisionSchema,
  OrderSchema,
  ProofOfDeliveryRecordSchema,
  ProofOfDeliveryUploadInviteSchema,
  QuoteInternalOrderRequestSchema,
  QuoteInternalOrderResponseSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { SeriesSchema } from "#sdk/gen/orders/v1/series_pb";
import { TenderInvitationSchema } from "#sdk/gen/orders/v1/tender_pb";
import { TourSchema } from "#sdk/gen/orders/v1/tour_pb";
import { CreatePaymentIntentResponseSchema, RefundSchema } from "#sdk/gen/payments/v1/checkout_pb";
import {
  FleetInvoiceReminderSchema,
  FleetInvoiceSchema,
  FleetInvoiceSettingsSchema,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { FleetSubscriptionSchema } from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";
import {
  BillingStatementLineSchema,
  BillingStatementSchema,
  OrganizationBillingConfigSchema,
  OrganizationDocumentIssuerProfileSchema,
  OrganizationEInvoicePreferencesSchema,
} from "#sdk/gen/payments/v1/invoicing_pb";
import { BusinessProfileRecordSchema, FleetVerificationCaseSchema } from "#sdk/gen/payments/v1/onboarding_pb";
import { PaymentInstrumentSchema } from "#sdk/gen/payments/v1/payment_method_setup_pb";
import { TaxProfileCaseSchema } from "#sdk/gen/payments/v1/payments_common_pb";
import { PayoutDestinationSchema } from "#sdk/gen/payments/v1/payout_destination_pb";
import { GetPayoutDetailsResponseSchema } from "#sdk/gen/payments/v1/payout_pb";
import { TaxEvidenceDocumentSchema } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { TmsContractSchema, TmsInvoiceSchema } from "#sdk/gen/payments/v1/tms_contract_pb";
import { VerificationPeopleSchema } from "#sdk/gen/payments/v1/verification_people_pb";
import { VoucherSchema } from "#sdk/gen/payments/v1/vouchers_pb";
import { EarningsActivitySchema, LedgerEntrySchema, LedgerTotalsSchema } from "#sdk/gen/payments/v1/wallet_pb";
import { CarrierCostProfileSchema } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { FleetExtraSchema, FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import { MissionRewardSchema } from "#sdk/gen/promotions/v1/missions_pb";
import { BannerApplicationSchema, BannerProofSchema } from "#sdk/gen/promotions/v1/promotions_pb";
import { ReferralCodeSchema, ReferralUseSchema } from "#sdk/gen/referrals/v1/referrals_pb";
import { FleetTrailerSchema, FleetVehicleFreightProfileSchema } from "#sdk/gen/vehicles/v1/freight_pb";
import {
  FleetEnergyExportSchema,
  FleetEnergyReportSchema,
  FleetItemCatalogSchema,
  FleetSettingsSchema,
  FleetTelemetryIntegrationSchema,
  FleetVehicleDamageCaseSchema,
  FleetVehicleDocumentSchema,
  FleetVehicleInspectionSchema,
  FleetVehicleSchema,
  FleetVehicleTelemetryMappingSchema,
  ItemCatalogSchema,
  VehicleBrandSchema,
  VehicleExtraSchema,
  VehicleModelSchema,
  VehicleTypeSchema,
  VehicleTypeTranslationSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

/**
 * Every kind of record that the services share, with its owner where that is not an organization. A new service adds its
 * own here.
 */
export const TABLE_SCHEMAS = {
  orders: OrderSchema,
  /** By order id; owner: the order, as for everything that is a part of one. */
  routeProgress: OrderRouteProgressSchema,
  orderEvents: OrderActivityEventSchema,
  orderIssues: OrderIssueSchema,
  orderAttachments: OrderDocumentAttachmentSchema,
  orderRatings: OrderRatingSchema,
  routeRevisions: OrderRouteRevisionSchema,
  proofs: ProofOfDeliveryRecordSchema,
  proofInvites: ProofOfDeliveryUploadInviteSchema,
  /** New versions of customers' tours. Owner: the order. */
  intakeTourChanges: IntakeTourChangeSchema,
  tours: TourSchema,
  series: SeriesSchema,
  /** By the invited organization and the tender. */
  tenderInvitations: TenderInvitationSchema,
  /** The carriers that a customer keeps at hand. */
  favorites: FavoriteTransportCompanySchema,
  /** Businesses that book a fleet directly. Owner: the fleet. */
  fleetCustomerLinks: FleetCustomerLinkSchema,
  /** By the fleet. */
  bookingPages: FleetBookingPageSchema,

  /** Quotes and the requests that they answered, under one id. */
  quotes: EstimateOrderPriceResponseSchema,
  quoteRequests: EstimateOrderPriceRequestSchema,
  fleetQuotes: QuoteInternalOrderResponseSchema,
  fleetQuoteRequests: QuoteInternalOrderRequestSchema,
  fleetTariffs: FleetTariffSchema,
  /** What a fleet has decided about an extra, and extras of its own. */
  fleetExtras: FleetExtraSchema,
  costProfiles: CarrierCostProfileSchema,

  vehicleTypes: VehicleTypeSchema,
  /** By vehicle type and language. */
  vehicleTypeTranslations: VehicleTypeTranslationSchema,
  /** Owner: the vehicle type; for the English texts, type and language. */
  vehicleExtras: VehicleExtraSchema,
  itemCatalogs: ItemCatalogSchema,
  vehicleBrands: VehicleBrandSchema,
  /** Owner: the maker. */
  vehicleModels: VehicleModelSchema,
  fleetVehicles: FleetVehicleSchema,
  fleetSettings: FleetSettingsSchema,
  fleetItemCatalogs: FleetItemCatalogSchema,
  trailers: FleetTrailerSchema,
  telemetryIntegrations: FleetTelemetryIntegrationSchema,
  /** Owner: the integration. */
  telemetryMappings: FleetVehicleTelemetryMappingSchema,
  /** Fuel and charging receipts, and how they went to accounting. */
  energyReports: FleetEnergyReportSchema,
  energyExports: FleetEnergyExportSchema,
  /** Owner of these four: the vehicle. */
  freightProfiles: FleetVehicleFreightProfileSchema,
  damageCases: FleetVehicleDamageCaseSchema,
  inspections: FleetVehicleInspectionSchema,
  vehicleDocuments: FleetVehicleDocumentSchema,
  /** By the driver's user id. */
  driverStates: DriverStateSchema,

  /** Where and when a carrier wants orders of the marketplace. */
  operatingAreas: OperatingAreaSettingsSchema,

  missionRewards: MissionRewardSchema,
  /** Vehicles that carry the platform's banner. */
  bannerApplications: BannerApplicationSchema,
  /** Owner: the application. */
  bannerProofs: BannerProofSchema,

  facilities: FacilitySchema,
  /** Owner: the site. */
  facilityBookings: FacilityBookingSchema,

  /** By order id. */
  payments: CreatePaymentIntentResponseSchema,
  refunds: RefundSchema,
  vouchers: VoucherSchema,
  paymentInstruments: PaymentInstrumentSchema,
  ledgers: LedgerTotalsSchema,
  ledgerEntries: LedgerEntrySchema,
  /** What carriers earned on the marketplace; each has a ledger entry of the same id. */
  earnings: EarningsActivitySchema,
  payouts: GetPayoutDetailsResponseSchema,
  billingConfigs: OrganizationBillingConfigSchema,
  billingStatements: BillingStatementSchema,
  /** Owner: the statement. */
  billingStatementLines: BillingStatementLineSchema,
  /** By the fleet. */
  tmsContracts: TmsContractSchema,
  tmsInvoices: TmsInvoiceSchema,
  fleetSubscriptions: FleetSubscriptionSchema,
  fleetInvoices: FleetInvoiceSchema,
  fleetInvoiceSettings: FleetInvoiceSettingsSchema,
  /** Owner: the invoice. */
  fleetInvoiceReminders: FleetInvoiceReminderSchema,
  /** Companies as their documents name them. */
  documentIssuers: OrganizationDocumentIssuerProfileSchema,
  eInvoicePreferences: OrganizationEInvoicePreferencesSchema,
  documents: DocumentSchema,
  /** Earlier versions of documents. Owner: the document. */
  documentRevisions: DocumentSchema,

  /** What the platform reviews of a company before it may earn money: four records by its id, and papers that it owns. */
  verificationCases: FleetVerificationCaseSchema,
  businessProfiles: BusinessProfileRecordSchema,
  verificationPeople: VerificationPeopleSchema,
  taxProfileCases: TaxProfileCaseSchema,
  taxEvidence: TaxEvidenceDocumentSchema,
  payoutDestinations: PayoutDestinationSchema,

  /** Owner of these three: the user. */
  notifications: NotificationSchema,
  notificationPreferences: NotificationPreferenceSchema,
  contactPoints: NotificationContactPointSchema,
  /** By organization, or by organization and customer. */
  shipmentProfiles: ShipmentNotificationProfileSchema,
  /** Owner: the order. */
  arrivalNotices: ArrivalNoticeSchema,
  /** Owner: the order. */
  consignments: ConsignmentSchema,
  /** Owner of these two: the consignment note. */
  consignmentRevisions: ConsignmentRevisionSchema,
  consignmentAttachments: ConsignmentAttachmentSchema,
  conversations: ConversationSchema,
  /** Owner: the conversation. */
  messages: MessageSchema,
  cannedReplies: CannedReplySchema,

  referralCodes: ReferralCodeSchema,
  /** Owner: the code. */
  referralUses: ReferralUseSchema,

  crmAccounts: CrmAccountSchema,
  crmContacts: CrmContactSchema,
  crmAddresses: CrmAddressSchema,
  crmPlaces: CrmPlaceSchema,
} as const;
