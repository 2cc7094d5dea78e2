const CODE_LENGTH = 16;

/** The code printed under a document's QR code: "0F1E 2D3C 4B5A 6978". */
export function deliveryCheckCode(sourceSha256: string): string | undefined {
  const digits = sourceSha256.trim().toUpperCase();
  if (digits.length < CODE_LENGTH) return undefined;
  return digits.slice(0, CODE_LENGTH).replace(/.{4}(?=.)/g, "$& ");
}
