/** What a user typed as a price, in cents: "12,5" is 1250. Null when it is empty or no price. */
export function parseTariffAmountCents(text: string): number | null {
  const [, units, cents = ""] = /^(\d+)(?:\.(\d{1,2}))?$/.exec(text.replace(/\s/g, "").replace(",", ".")) ?? [];
  return units === undefined ? null : Number(units) * 100 + Number(cents.padEnd(2, "0"));
}

/** Cents as a price field shows them: "12.05". */
export function formatTariffAmount(cents: number): string {
  const whole = Number.isFinite(cents) && cents > 0 ? Math.trunc(cents) : 0;
  return `${Math.trunc(whole / 100)}.${String(whole % 100).padStart(2, "0")}`;
}
