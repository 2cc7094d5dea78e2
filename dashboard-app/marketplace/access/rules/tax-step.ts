import type { PlatformAccessPage } from "./access-pages";

export type TaxStepState = {
  kind: "company_details" | "save" | "continue";
  blocker: "proof" | "open_items" | null;
  ready: boolean;
};

type TaxStepFacts = {
  page: PlatformAccessPage;
  pages: readonly PlatformAccessPage[];
  editable: boolean;
  /** Something was typed that is not saved. */
  dirty: boolean;
  stored: boolean;
};

/** What the page for tax details is about: the company first, then the details, then their proof. */
export function taxStepState({ page, pages, editable, dirty, stored }: TaxStepFacts): TaxStepState {
  const company = pages.find(({ id }) => id === "business_details");
  if (!stored && company?.status === "missing") return { kind: "company_details", blocker: null, ready: false };
  if (editable && (dirty || !stored)) return { kind: "save", blocker: null, ready: true };
  if (page.done) return { kind: "continue", blocker: null, ready: true };
  return { kind: "continue", blocker: page.status === "missing" ? "proof" : "open_items", ready: false };
}
