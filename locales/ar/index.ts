/**
 * Gathers this folder's JSON texts, and two English ones, at build time.
 */
export default import.meta.glob<object>(
  ["./**/*.json", "../en/features/fleet-tariff-pricing.json", "../en/features/tenders.json"],
  { eager: true, import: "default" },
);
