/*
 * Lets a page offer repairs for an incomplete invoice setup. The page calls fix to pick a drawer,
 * must render drawers for it to appear, and can ask canFix first. Closing a drawer refreshes the
 * invoice queries and then reports to onChanged. While a tax check is pending the same refresh
 * runs on a timer.
 */
import { type ReactNode, useEffect, useState } from "react";
import { useVatRetry } from "#app/verification/readiness";
import {
  type FleetInvoiceSettings,
  type FleetInvoiceSetup,
  FleetInvoiceTaxCheck,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useInvalidateFleetInvoices } from "../data/use-fleet-invoices";
import type { SetupFix } from "../rules/invoice-setup";
import { useIssuerEditors } from "./issuer-editors";
import { PayeeDrawer } from "./payee-drawer";

const TAX_CHECK_POLL_MS = 5_000;

type SetupFixesInput = {
  organizationId: string;
  settings: FleetInvoiceSettings | undefined;
  setup: FleetInvoiceSetup | undefined;
  onChanged?: (() => void) | undefined;
};

export type SetupFixes = {
  fix: (fix: SetupFix) => void;
  /** Whether there is a drawer for it here. */
  canFix: (fix: SetupFix) => boolean;
  drawers: ReactNode;
  vatRetry: { run: () => void; isPending: boolean };
};

/** The drawers in which a fleet completes what its invoices need. */
export function useFleetInvoiceSetupFixes({ organizationId, settings, setup, onChanged }: SetupFixesInput): SetupFixes {
  const invalidate = useInvalidateFleetInvoices(organizationId);
  const { Company, Tax } = useIssuerEditors();
  // One value for all drawers, so at most one is open; null means none.
  const [fix, setFix] = useState<SetupFix | null>(null);
  const isTaxCheckPending = setup?.taxCheck === FleetInvoiceTaxCheck.PENDING;

  // The tax office answers whenever it likes; nothing announces it.
  useEffect(() => {
    // No timer runs unless a check is pending. The cleanup stops it once the state changes or the
    // page goes away; invalidate has to keep its identity between renders, or the wait would start
    // over each time.
    if (!isTaxCheckPending) return;
    const timer = setInterval(invalidate, TAX_CHECK_POLL_MS);
    return () => clearInterval(timer);
  }, [isTaxCheckPending, invalidate]);

  // Runs on cancelling as well as after saving. The drawer goes first, so it doesn't linger during
  // the refresh, and onChanged waits until that is done.
  const close = async () => {
    setFix(null);
    // The issuer's profile lies below the same key.
    await invalidate();
    onChanged?.();
  };
  const vatRetry = useVatRetry({
    enabled: setup?.taxCheck === FleetInvoiceTaxCheck.UNCHECKED,
    onSettled: invalidate,
  });
  const drawers = { company: Company, tax: Tax };
  // For "bank" or null this is undefined, as the payee drawer is rendered separately with its
  // settings.
  const Editor = fix === "company" || fix === "tax" ? drawers[fix] : undefined;

  return {
    fix: setFix,
    vatRetry: { isPending: vatRetry.isPending, run: vatRetry.run },
    // The payee drawer needs loaded settings. The other two depend on whether IssuerEditorsContext
    // supplies a component: with its empty default, "company" and "tax" give false.
    canFix: (wanted) => (wanted === "bank" ? settings !== undefined : drawers[wanted] !== undefined),
    drawers: (
      <>
        {Editor && <Editor open organizationId={organizationId} onOpenChange={(isOpen) => !isOpen && close()} />}
        {fix === "bank" && settings && (
          <PayeeDrawer organizationId={organizationId} settings={settings} onClose={close} />
        )}
      </>
    ),
  };
}
