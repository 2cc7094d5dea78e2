import { z } from "zod";
import type { TmsSignupSelection } from "#app/plans-payments/contract";

const MAX_LENGTH = 2000;
const SOURCE = "tms-signup";
const LOCALE_SEGMENT = /^[a-z]{2}(?:-[A-Z][a-z]{3})?(?:-[A-Z]{2})?$/;
// Only resolves paths; nothing is ever sent there.
const DASHBOARD = "https://dashboard.invalid";

/** Where each choice is looked at once the fleet is there. */
const PAGES = { own: "fleet/billing/plans", platform: "fleet/platform" };

const selectionSchema = z.object({
  path: z.enum(["disposition", "proof_only"]).optional(),
  marketplace: z.boolean(),
  term: z.enum(["annual", "monthly"]).nullable(),
  moduleIds: z.array(z.string().regex(/^[a-z][a-z0-9_]{0,63}$/)).max(16),
});

/** What somebody chose on the public price page, read from the address that he wants to get to. */
export function parseTmsReturnLink(link: string | null | undefined): TmsSignupSelection | null {
  if (!link || link.length > MAX_LENGTH || !/^\/(?![/\\])/.test(link) || !URL.canParse(link, DASHBOARD)) return null;
  const { origin, hash, pathname, searchParams: query } = new URL(link, DASHBOARD);
  if (origin !== DASHBOARD || hash || link.includes("#") || query.get("source") !== SOURCE) return null;
  const [locale = "", ...page] = pathname.split("/").slice(1);
  const { data: selection } = selectionSchema.safeParse({
    path: query.get("tmsPath") ?? undefined,
    marketplace: query.get("marketplace") === "1",
    term: query.get("term"),
    moduleIds: query.get("modules")?.split(",") ?? [],
  });
  if (!selection || !LOCALE_SEGMENT.test(locale)) return null;
  return page.join("/") === (selection.path ? PAGES.own : PAGES.platform) ? selection : null;
}
