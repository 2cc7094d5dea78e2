export const BANNER_PROGRAM_KEY = "banner-default";

export const BANNER_PROOF_IMAGE_TYPES = ["image/jpeg", "image/png", "image/webp", "image/gif"] as const;
export const BANNER_PROOF_MAX_BYTES = 5_242_880;

export const isBannerProofImageType = (type: string): boolean =>
  BANNER_PROOF_IMAGE_TYPES.some((allowed) => allowed === type);

/** The programme's month, as in 2026-03. It changes at midnight of universal time. */
export const toUtcMonthKey = (instant: Date): string =>
  `${String(instant.getUTCFullYear()).padStart(4, "0")}-${String(instant.getUTCMonth() + 1).padStart(2, "0")}`;
