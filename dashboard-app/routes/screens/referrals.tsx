import { usePathname } from "#app/runtime";
import { CustomerReferrals, DriverReferrals } from "#app/settings/referrals";

/** What somebody earns for recommending the platform, in every workspace that has it. */
export const Referrals = () => (usePathname().startsWith("/driver/") ? <DriverReferrals /> : <CustomerReferrals />);
