/*
 * Turns the platform's setup items into the ordered steps of an application and derives progress,
 * the view for an address and the plan for the start page from them. `platformAccessPages` comes
 * first; the other functions take its result and do not look at the readiness record again. A page
 * is `done` when the fleet has nothing left to do on it, which is not the same as approved.
 * Optional pages stay out of the progress and the minutes, yet their papers can still be listed.
 */
import {
  carrierDocumentPages,
  type DocumentPageId,
  documentPageDefinition,
  documentPageState,
} from "#app/fleet-admin/company";
import { platformNow } from "#app/runtime";
import {
  type FleetMarketplaceReadiness,
  orderedSetupItems,
  type ReadinessItem,
  type ReadinessItemStatus,
  type VerificationDocument,
} from "#app/verification/readiness";

export type PlatformAccessPageId = "business_details" | "company_check" | "people" | DocumentPageId | "tax" | "payout";
export type PlatformAccessSection = "company" | "transport" | "finance";
export type PlatformAccessView = PlatformAccessPageId | "start" | "review" | "status";

/** One step of a fleet's application. */
export type PlatformAccessPage = {
  id: PlatformAccessPageId;
  section: PlatformAccessSection;
  required: boolean;
  status: ReadinessItemStatus;
  done: boolean;
  /** What the commercial register says, on the page of the company. */
  companyCheck?: ReadinessItemStatus;
};

/**
 * Items without an entry make no page, apart from the carrier documents, which are split up below.
 * The register check and the invoice mandate are dropped this way and are read from the items
 * elsewhere.
 */
const PAGE_OF_ITEM: Partial<Record<ReadinessItem["code"], [PlatformAccessPageId, PlatformAccessSection]>> = {
  BUSINESS_DETAILS: ["business_details", "company"],
  PEOPLE_VERIFICATION: ["people", "company"],
  BUSINESS_REGISTRATION_DOCUMENT: ["business_registration", "company"],
  TAX_PROFILE: ["tax", "finance"],
  BANK_PAYOUT_ACCOUNT: ["payout", "finance"],
};

/** States in which the fleet has to do something. */
const OPEN: readonly ReadinessItemStatus[] = ["missing", "action_required", "unavailable"];

type PageOptions = { heavyVehicles?: boolean | null; now?: number };

/** The steps of a fleet's application, in order. The papers themselves tell how far each of them is. */
export function platformAccessPages(
  readiness: FleetMarketplaceReadiness,
  documents: readonly VerificationDocument[] | null,
  { heavyVehicles = null, now = platformNow() }: PageOptions = {},
): PlatformAccessPage[] {
  const items = orderedSetupItems(readiness.items);
  const companyCheck = items.find(({ code }) => code === "BUSINESS_VERIFICATION")?.status;

  return items.flatMap(({ code, status, required }): PlatformAccessPage[] => {
    // One item becomes several pages, and the kind of vehicles decides which. Each page then gets
    // a status of its own from the papers.
    if (code === "CARRIER_DOCUMENTS") {
      return carrierDocumentPages(heavyVehicles).map((id) => {
        const page = documentPageDefinition(id, "", heavyVehicles);
        // Until the papers have loaded, the platform's word on all of them holds for each.
        const state = documents
          ? documentPageState(page, documents, now)
          : { status, done: !page.required || !OPEN.includes(status) };
        return { id, section: "transport", required: page.required, status: state.status, done: state.done };
      });
    }
    // The empty array lets the destructuring yield undefined for an unmapped code, which the next
    // line turns into no page.
    const [id, section] = PAGE_OF_ITEM[code] ?? [];
    if (!id || !section) return [];
    // A required item that is "pending" counts as done, since it waits for the platform and not
    // for the fleet.
    const page = { id, section, required, status, done: !required || !OPEN.includes(status) };
    if (id !== "business_details" || !companyCheck) return [page];
    // A company that the register does not know cannot be approved, however complete its details are.
    const isRefused = companyCheck === "action_required";
    // The later spread overrides status and `done`. With complete details and a register check of
    // "action_required", the page ends up as "action_required" and not done. Any other result of
    // the check is only attached.
    return [{ ...page, companyCheck, ...(isRefused && { status: companyCheck, done: false }) }];
  });
}

/** How many of the steps are done that have to be. */
export const platformAccessProgress = (pages: readonly PlatformAccessPage[]) => {
  const required = pages.filter((page) => page.required);
  const done = required.filter((page) => page.done).length;
  const total = required.length;
  // One of four required pages gives 25. Without required pages the percentage is 0, which avoids
  // a division by zero.
  return { done, total, percent: total > 0 ? Math.round((done / total) * 100) : 0 };
};

export function resolvePlatformAccessView(
  step: string | null | undefined,
  pages: readonly PlatformAccessPage[],
): PlatformAccessView | null {
  // These three exist whatever the pages are. Any other step has to match a page of this fleet,
  // otherwise the result is null.
  if (step === "start" || step === "review" || step === "status") return step;
  return pages.find(({ id }) => id === step)?.id ?? null;
}

export type PlatformAccessPaper = DocumentPageId | "tax_proof" | "bank_proof";

const PAPERS: Partial<Record<PlatformAccessPageId, PlatformAccessPaper>> = {
  business_registration: "business_registration",
  liability_insurance: "liability_insurance",
  vehicle_registration: "vehicle_registration",
  transport_licence: "transport_licence",
  tax: "tax_proof",
  payout: "bank_proof",
};

/**
 * A full record, so a new page id does not compile until it has a duration here.
 */
const MINUTES: Record<PlatformAccessPageId, number> = {
  business_details: 3,
  company_check: 0,
  people: 4,
  business_registration: 1,
  liability_insurance: 1,
  vehicle_registration: 1,
  transport_licence: 1,
  tax: 2,
  payout: 2,
};

const MINUTE_STEP = 5;

export type PlatformAccessStartPlan = {
  papers: { paper: PlatformAccessPaper; page: PlatformAccessPageId; required: boolean }[];
  /**
   * Null when the page for people is not open. If it is open and the structure is unknown,
   * "corporation" is assumed.
   */
  identityChecks: "sole_owner" | "partnership" | "corporation" | null;
  minutes: number;
};

/** What somebody needs at hand before beginning, and how long it takes. */
export function platformAccessStartPlan(
  pages: readonly PlatformAccessPage[],
  { structure }: { structure: PlatformAccessStartPlan["identityChecks"] | undefined; legalForm?: string },
): PlatformAccessStartPlan {
  // An optional page can be done and still missing. It is kept so that its paper is listed, but
  // the next line leaves its minutes out.
  const open = pages.filter(({ done, required, status }) => !done || (!required && status === "missing"));
  const minutes = open.filter(({ required }) => required).reduce((sum, { id }) => sum + MINUTES[id], 0);
  // Minutes are rounded up to steps of five and never fall below five. Company details, vehicle
  // registration and tax make 3 + 1 + 2 = 6, shown as 10.
  return {
    papers: open.flatMap(({ id, required }) => {
      const paper = PAPERS[id];
      return paper ? { paper, page: id, required } : [];
    }),
    identityChecks: open.some(({ id }) => id === "people") ? (structure ?? "corporation") : null,
    minutes: Math.max(MINUTE_STEP, Math.ceil(minutes / MINUTE_STEP) * MINUTE_STEP),
  };
}
