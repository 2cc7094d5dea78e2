import { plainNumber } from "#sdk/locale";

/** What a user typed into an amount field, in cents: "12,5" is 1250, nothing is 0, and what is no amount is null. */
export function parseMoneyInput(text: string): bigint | null {
  const amount = text.trim().replace(",", ".");
  if (amount === "") return 0n;
  const [, units, cents, centsAlone] = /^(?:(\d+)(?:\.(\d{0,2}))?|\.(\d{1,2}))$/.exec(amount) ?? [];
  if (units === undefined && centsAlone === undefined) return null;
  return BigInt(units ?? 0) * 100n + BigInt((cents ?? centsAlone ?? "").padEnd(2, "0"));
}

/** The same for fields that also take amounts as the screens write them: "1.234,50". Only "1.234" could mean two things. */
export const parseWrittenAmount = (text: string): bigint | null => parseMoneyInput(plainNumber(text, false) ?? text);

/** Cents as an amount field shows them: "12.50", and "12" for whole units. */
export function formatCentsInput(cents: bigint): string {
  const rest = cents % 100n;
  return rest === 0n ? String(cents / 100n) : `${cents / 100n}.${String(rest).padStart(2, "0")}`;
}
