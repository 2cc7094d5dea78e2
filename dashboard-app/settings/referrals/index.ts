export { ReferralsSection } from "./components/referrals-section";
export { CustomerReferrals, DriverReferrals } from "./components/workspace-referrals";
