/** An IBAN as banks send it: without blanks and hyphens, in capitals. */
export const normalizeIban = (text: string): string => text.replace(/[\s-]/g, "").toUpperCase();

/** The same as people read it, in groups of four. */
export const formatIban = (text: string): string => normalizeIban(text).replace(/(.{4})(?=.)/g, "$1 ");

/** Checks length, characters and check digits (ISO 13616); which banks there are is not known here. */
export function isValidIban(text: string): boolean {
  const iban = normalizeIban(text);
  if (!/^[A-Z0-9]{15,34}$/.test(iban)) return false;
  const digits = (iban.slice(4) + iban.slice(0, 4)).replace(/[A-Z]/g, (letter) => String(letter.charCodeAt(0) - 55));
  let remainder = 0;
  for (const digit of digits) remainder = (remainder * 10 + Number(digit)) % 97;
  return remainder === 1;
}
