/** Names that the platform keeps for itself; no fleet's portal can have them. */
export const FLEET_PORTAL_RESERVED_SLUGS: ReadonlySet<string> = new Set(
  `admin api app assets auth book buchung cdn dashboard dev docs driver fleet help mail maps mobile orders portal shopify
   staging static status support test web www`.split(/\s+/),
);

const slugForm = /^[a-z0-9](?:[a-z0-9-]{1,46}[a-z0-9])$/;

/** Whether a fleet's booking portal may live under this sub-domain. */
export function isFleetPortalSlug(name: string): boolean {
  return slugForm.test(name) && !name.includes("--") && !FLEET_PORTAL_RESERVED_SLUGS.has(name);
}
