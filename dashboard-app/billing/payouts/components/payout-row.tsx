/*
 * Shows one payout as a list entry with day, status and amount, and makes the entry the trigger of
 * a drawer. The open state lives in the row, and the details component is mounted only while it is
 * true, so closed rows cost no detail component however long the list grows.
 */
import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { dateFormats, formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelHeader, DrawerTrigger } from "#ui/overlays";
import type { WorkspacePayoutsClient } from "../data/workspace-payouts";
import type { PayoutView } from "../rules/payout-view";
import { PayoutDetails } from "./payout-details";

type PayoutRowProps = { client: WorkspacePayoutsClient; payout: PayoutView };

/** One payout; opens its details. */
export function PayoutRow({ client, payout }: PayoutRowProps) {
  const t = useTranslations("payoutBank.history");
  const locale = useLocale();
  // Controlled here because the panel body depends on it as well: closing unmounts PayoutDetails,
  // and the next opening mounts a new one with fresh local state.
  const [isOpen, setOpen] = useState(false);
  // toPayoutView splits "returned" off from "failed", so both must be named to get the warning
  // colour. Other statuses, "canceled" and "unknown" included, stay grey.
  const hasFailed = payout.status === "failed" || payout.status === "returned";
  const day = dateFormats(locale).date;
  return (
    <li>
      <Drawer open={isOpen} onOpenChange={setOpen}>
        <DrawerTrigger className="flex w-full cursor-pointer items-center gap-3 px-4 py-3 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset">
          <span className="min-w-0 flex-1">
            <span className="block font-medium text-sm">{day(payout.createdAt)}</span>
            <span className={cn("block text-sm", hasFailed ? "text-destructive" : "text-trovela-grey")}>
              {t(`status.${payout.status}`)}
            </span>
          </span>
          <span className="font-semibold text-sm tabular-nums">
            {formatMoney(payout.amountCents, payout.currency, locale)}
          </span>
          <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
        </DrawerTrigger>
        <DrawerPanel showBackdrop>
          <DrawerPanelHeader title={t("details.title")} closeLabel={t("details.close")} />
          <DrawerPanelBody>{isOpen && <PayoutDetails client={client} payoutId={payout.id} />}</DrawerPanelBody>
        </DrawerPanel>
      </Drawer>
    </li>
  );
}
