import type { ServiceImpl } from "@connectrpc/connect";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { Backend } from "../backend";
import { companyDetailMethods } from "./company-details";
import { fleetAdmissionMethods } from "./fleet-admission";
import { payoutAccountMethods } from "./payout-accounts";
import { taxDetailMethods } from "./tax-details";

/** What companies tell the platform of themselves before they earn money with it. */
export const admissionMethods = (backend: Backend): Partial<ServiceImpl<typeof OnboardingService>> => ({
  ...fleetAdmissionMethods(backend),
  ...companyDetailMethods(backend),
  ...taxDetailMethods(backend),
  ...payoutAccountMethods(backend).onboarding,
});
