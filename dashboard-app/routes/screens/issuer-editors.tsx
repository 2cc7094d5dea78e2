/*
 * Hands the invoice code its company and tax drawers through a context, each loaded lazily.
 */
import type { ReactNode } from "react";
import { type IssuerEditorProps, type IssuerEditors, IssuerEditorsContext } from "#app/billing/invoices/issuer-editors";
import { createLazyClientComponent } from "#app/runtime";

export const CompanyEditor = createLazyClientComponent(
  async () => (await import("#app/fleet-admin/company/editor")).FleetBusinessProfileDrawer,
);

/** The drawers in which a fleet changes what its documents say of it. */
const editors: IssuerEditors = {
  Company: CompanyEditor,
  Tax: createLazyClientComponent<IssuerEditorProps>(
    async () => (await import("#app/billing/tax")).FleetTaxProfileDrawer,
  ),
};

/**
 * The value is one object made at module level, so a render of this provider does not make the
 * context's readers render again.
 */
export const FleetIssuerEditors = ({ children }: { children: ReactNode }) => (
  <IssuerEditorsContext value={editors}>{children}</IssuerEditorsContext>
);
