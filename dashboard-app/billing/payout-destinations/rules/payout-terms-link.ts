/** Names the payout terms in links to what a fleet still lacks for the marketplace. */
export const PAYOUT_TERMS_LINK_ID = "payment-terms";
