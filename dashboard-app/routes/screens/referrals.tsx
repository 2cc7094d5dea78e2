import { UnbuiltPage } from "./unbuilt-page";

/** What somebody earns for recommending the platform, in every workspace that has it. */
export const Referrals = () => <UnbuiltPage />;
