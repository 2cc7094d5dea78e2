/** The secret of a link: 256 random bits. */
export const isConsignmentLinkToken = (text: string): boolean => /^[\w-]{43}$/.test(text);

/** The key that is printed on every version of a note. */
export const isConsignmentVerificationKey = (text: string): boolean => /^[\w-]{16,128}$/.test(text);

/** The key that is printed on delivery notes and proofs of delivery. */
export const isDeliveryDocumentKey = (text: string): boolean => /^[\w-]{22}\.[\w-]{22}$/.test(text);
