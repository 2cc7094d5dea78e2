/**
 * Validates a Leitweg-ID and names the first problem found. The text is trimmed and put in upper
 * case, then checked in order for length, parts, coarse address, fine address and check digits,
 * and last for the checksum over all of them.
 */
export type LeitwegIdProblem =
  "required" | "length" | "structure" | "coarse_address" | "fine_address" | "check_digits" | "checksum";

export type LeitwegId = { normalized: string; isValid: boolean; reason?: LeitwegIdProblem };

const COARSE_LENGTHS = [2, 3, 5, 8, 9, 12];

/** Checks the routing id of a German public buyer, as in "04011000-1234512345-06". */
export function parseLeitwegId(text: string): LeitwegId {
  const normalized = text.trim().toUpperCase();
  const reason = problemOf(normalized);
  return reason ? { normalized, isValid: false, reason } : { normalized, isValid: true };
}

function problemOf(id: string): LeitwegIdProblem | undefined {
  if (!id) return "required";
  if (id.length < 5 || id.length > 46) return "length";
  const parts = id.split("-");
  if (parts.length !== 2 && parts.length !== 3) return "structure";
  // The last part holds the check digits; a middle part exists only when there are three.
  const [coarse = "", checkDigits = ""] = [parts[0], parts.at(-1)];
  const fine = parts.length === 3 ? parts[1] : undefined;
  // The first two digits must be 01 to 16 or 99, so "17011000" fails.
  const state = Number(coarse.slice(0, 2));
  const isState = (state >= 1 && state <= 16) || state === 99;
  if (!/^\d+$/.test(coarse) || !COARSE_LENGTHS.includes(coarse.length) || !isState) return "coarse_address";
  if (fine !== undefined && !/^[A-Z0-9]{1,30}$/.test(fine)) return "fine_address";
  if (!/^\d{2}$/.test(checkDigits)) return "check_digits";
  return remainder97(coarse + (fine ?? "") + checkDigits) === 1 ? undefined : "checksum";
}

/** ISO 7064 MOD 97-10; letters count from A = 10. */
function remainder97(text: string): number {
  // "991-ABC-26" becomes 99110111226, which leaves 95 and not 1. Reducing digit by digit avoids
  // numbers too long to be exact.
  const digits = text.replace(/[A-Z]/g, (letter) => String(letter.charCodeAt(0) - 55));
  return [...digits].reduce((remainder, digit) => (remainder * 10 + Number(digit)) % 97, 0);
}
