import { type RestRoute, route } from "../rest/rest-route";

/** No phone's wallet takes passes of an emulated platform. */
export const consignmentWalletRoutes = (): RestRoute[] => [
  { ...route("GET", "/api/consignment-wallet/providers", () => ({ apple: false, google: false })), isPublic: true },
];
