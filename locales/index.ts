import type dashboard from "./en/dashboard.json";
import type bannerEnrollment from "./en/features/banner-enrollment.json";
import type cloud4log from "./en/features/cloud4log.json";
import type consignments from "./en/features/consignments.json";
import type delivery from "./en/features/delivery.json";
import type driverTraining from "./en/features/driver-training.json";
import type driverWallet from "./en/features/driver-wallet.json";
import type favorites from "./en/features/favorites.json";
import type fleetInvoices from "./en/features/fleet-invoices.json";
import type fleetMemberSetup from "./en/features/fleet-member-setup.json";
import type fleetTariffPricing from "./en/features/fleet-tariff-pricing.json";
import type intakeReview from "./en/features/intake-review.json";
import type loadingTime from "./en/features/loading-time.json";
import type locationSearch from "./en/features/location-search.json";
import type missions from "./en/features/missions.json";
import type navigation from "./en/features/navigation.json";
import type operatingAreas from "./en/features/operating-areas.json";
import type orderAnalytics from "./en/features/order-analytics.json";
import type orderCancellation from "./en/features/order-cancellation.json";
import type orderHandling from "./en/features/order-handling.json";
import type orderSettlement from "./en/features/order-settlement.json";
import type packageProof from "./en/features/package-proof.json";
import type passwordRequirements from "./en/features/password-requirements.json";
import type payoutDestinations from "./en/features/payout-destinations.json";
import type supportHotline from "./en/features/support-hotline.json";
import type taxEvidence from "./en/features/tax-evidence.json";
import type tenders from "./en/features/tenders.json";
import type timeWindows from "./en/features/time-windows.json";
import type transportChoice from "./en/features/transport-choice.json";
import type voucherOffers from "./en/features/voucher-offers.json";
import type shared from "./en/shared.json";
import type screens from "./screens.en.json";

/** The English texts, as types: they say which keys there are. */
export type EnglishTexts = typeof dashboard &
  typeof bannerEnrollment &
  typeof cloud4log &
  typeof consignments &
  typeof delivery &
  typeof driverTraining &
  typeof driverWallet &
  typeof favorites &
  typeof fleetInvoices &
  typeof fleetMemberSetup &
  typeof fleetTariffPricing &
  typeof intakeReview &
  typeof loadingTime &
  typeof locationSearch &
  typeof missions &
  typeof navigation &
  typeof operatingAreas &
  typeof orderAnalytics &
  typeof orderCancellation &
  typeof orderHandling &
  typeof orderSettlement &
  typeof packageProof &
  typeof passwordRequirements &
  typeof payoutDestinations &
  typeof supportHotline &
  typeof taxEvidence &
  typeof tenders &
  typeof timeWindows &
  typeof transportChoice &
  typeof voucherOffers &
  typeof shared &
  typeof screens;
