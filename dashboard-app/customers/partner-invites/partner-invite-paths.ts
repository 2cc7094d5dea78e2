/** Where an invited partner connects; without the language. */
export const partnerInvitePath = (token: string): string => `/partner-invite/${encodeURIComponent(token)}`;

/** The same for a subcontractor who has confirmed a transport order. */
export const partnerInviteOrderPath = (token: string): string => `/partner-invite/order/${encodeURIComponent(token)}`;
