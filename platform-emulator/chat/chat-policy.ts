/** Which files a message may bring. */
export const CHAT_POLICY = {
  allowedMimeTypes: ["image/jpeg", "image/png", "image/webp", "application/pdf"],
  maxSizeBytes: 10_485_760n,
  maxAttachmentsPerMessage: 5,
  enabled: true,
};
