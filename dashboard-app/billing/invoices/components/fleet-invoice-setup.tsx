/*
 * Shows the setup steps a fleet still has open, each with the buttons that resolve it. The panel
 * derives the entries from the setup and takes its handlers from one hook call. The list then
 * decides for each entry which hint and which buttons appear, and the item is layout only. List
 * and item can also be used without the panel, under another heading or with further entries.
 */
import type { ReactNode } from "react";
import type { FleetInvoiceSettings, FleetInvoiceSetup } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { fleetInvoiceSetupItems, isCorrection, type SetupItem } from "../rules/invoice-setup";
import { type SetupFixes, useFleetInvoiceSetupFixes } from "./use-fleet-invoice-setup-fixes";

type FleetInvoiceSetupPanelProps = {
  organizationId: string;
  settings: FleetInvoiceSettings;
  setup: FleetInvoiceSetup | undefined;
};

/** What is still to be done before the first invoice; nothing once all is there. */
export function FleetInvoiceSetupPanel({ organizationId, settings, setup }: FleetInvoiceSetupPanelProps) {
  const t = useTranslations("fleetInvoices.setup");
  const fixes = useFleetInvoiceSetupFixes({ organizationId, settings, setup });
  // An undefined setup gives an empty list, so the section stays hidden while nothing is known.
  // The drawers are rendered outside that condition and stay mounted when the last entry
  // disappears.
  const items = setup ? fleetInvoiceSetupItems(setup) : [];
  return (
    <>
      {items.length > 0 && (
        <section aria-label={t("title")} className="rounded-xl border border-amber-border bg-white p-4">
          <h3 className="font-semibold text-sm">{t("title")}</h3>
          <FleetInvoiceSetupList items={items} fixes={fixes} />
        </section>
      )}
      {fixes.drawers}
    </>
  );
}

type FleetInvoiceSetupListProps = {
  items: readonly SetupItem[];
  /**
   * The drawers are left out of this type, so whoever renders the list has to render them too.
   */
  fixes: Pick<SetupFixes, "fix" | "canFix" | "vatRetry">;
  /** Further entries. */
  children?: ReactNode;
};

/**
 * An entry that cannot be fixed here gets the general "elsewhere" hint and no fix button.
 * taxBlocked is the exception: it keeps its own hint and gets no button, whatever canFix says.
 * vatUnchecked gets a retry button, and the fix button beside it if canFix allows.
 */
export function FleetInvoiceSetupList({ items, fixes, children }: FleetInvoiceSetupListProps) {
  const t = useTranslations("fleetInvoices.setup");
  // "as const" keeps the literal types; as plain strings they would no longer fit the button's
  // variants when spread.
  const look = { variant: "outline", size: "chat" } as const;
  return (
    <ul className="[&>*+*]:border-trovela-creme [&>*+*]:border-t">
      {items.map(({ key, fix }) => (
        <FleetInvoiceSetupItem
          key={key}
          title={t(`items.${key}.title`)}
          hint={fixes.canFix(fix) || key === "taxBlocked" ? t(`items.${key}.hint`) : t("elsewhere")}
        >
          {key === "vatUnchecked" && (
            <Button {...look} disabled={fixes.vatRetry.isPending} onClick={fixes.vatRetry.run}>
              {t("fix.retry")}
            </Button>
          )}
          {key !== "taxBlocked" && fixes.canFix(fix) && (
            <Button {...look} onClick={() => fixes.fix(fix)}>
              {t(isCorrection(key) ? "fix.change" : "fix.add")}
            </Button>
          )}
        </FleetInvoiceSetupItem>
      ))}
      {children}
    </ul>
  );
}

type FleetInvoiceSetupItemProps = { title: ReactNode; hint: ReactNode; children?: ReactNode };

export function FleetInvoiceSetupItem({ title, hint, children }: FleetInvoiceSetupItemProps) {
  return (
    <li className="flex items-start gap-3 py-3">
      <span aria-hidden="true" className="mt-1.5 size-2 shrink-0 rounded-full bg-amber-text" />
      <div className="min-w-0 flex-1 text-sm">
        <p className="font-medium">{title}</p>
        <p className="text-trovela-grey">{hint}</p>
      </div>
      <div className="flex shrink-0 gap-2">{children}</div>
    </li>
  );
}
