import { type ReactNode, useState } from "react";
import { useDashboardRouter } from "#app/runtime";
import { FleetInvoicesLayout } from "#app/session";
import { useTranslations } from "#ui/environment";
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";
import { InvoiceDrawerContext } from "../components/invoice-drawer-guard";
import { useActiveOrganizationId } from "../data/use-fleet-invoices";
import { useInvoiceRealtimeInvalidation } from "../data/use-invoice-realtime-invalidation";
import { FleetInvoicesPage } from "./fleet-invoices-page";

/** The list of invoices with what is open over it. Nothing that has been typed there goes without a question. */
export function FleetInvoicesFrame({ children }: { children: ReactNode }) {
  const t = useTranslations("fleetInvoices.editor");
  const router = useDashboardRouter();
  const [isDirty, setDirty] = useState(false);
  const [isLeaving, setLeaving] = useState(false);
  useInvoiceRealtimeInvalidation(useActiveOrganizationId());

  const leave = () => router.push("/fleet/invoices");
  return (
    <InvoiceDrawerContext value={setDirty}>
      <FleetInvoicesLayout list={<FleetInvoicesPage />} onClose={() => (isDirty ? setLeaving(true) : leave())}>
        {children}
      </FleetInvoicesLayout>
      <AlertDialog open={isLeaving} onOpenChange={setLeaving}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>{t("leaveTitle")}</AlertDialogTitle>
            <AlertDialogDescription>{t("leaveText")}</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel onClick={leave}>{t("leave")}</AlertDialogCancel>
            <AlertDialogAction>{t("stay")}</AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    </InvoiceDrawerContext>
  );
}
