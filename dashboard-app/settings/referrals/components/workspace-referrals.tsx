import { DRIVER_REFERRAL_PROGRAM_KEY } from "#app/session";
import { ReferralsSection } from "./referrals-section";

/** Recommending the platform, among what customers can earn. */
export const CustomerReferrals = () => <ReferralsSection allowedWorkspaceTypes={["personal", "business"]} />;

/** Drivers invite other drivers. */
export const DriverReferrals = ({ showInviteCode = false }: { showInviteCode?: boolean }) => (
  <ReferralsSection
    allowedWorkspaceTypes={["driver"]}
    enableProgramPicker={false}
    showInviteCode={showInviteCode}
    programKey={DRIVER_REFERRAL_PROGRAM_KEY}
    translationNamespace="promotionsDashboard.driver.referrals"
  />
);
