/*
 * Shows what is agreed with one customer as a foldable card, with a summary line in its heading
 * and the single rules inside. Nothing is changed here: a click reports a CustomerEdit, and the
 * caller opens the dialog that belongs to it. People who may not edit see the same rows, but
 * without handlers or add buttons. Prices and terms need a CRM account, while loading windows are
 * shown for any customer.
 */
import { ChevronDown, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { type CustomerGroup, summarizeCustomerAgreement } from "#app/fleet/company-rules";
import type { FleetDriver } from "#app/fleet/drivers";
import { dateFormats, formatMoney } from "#app/runtime";
import type { AgreementPrice, CustomerAgreement, LoadingWindowRule } from "#sdk/forms";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Collapsible, CollapsibleContent, CollapsibleTrigger } from "#ui/foundation";
import { RulesListRow, RulesSection, RulesValueRow } from "./rules-list";
import { useWeekdayName } from "./use-weekday-name";

/** What can be edited of a customer's rules. */
export type CustomerEdit =
  | { kind: "price"; price: AgreementPrice | null }
  | { kind: "diesel" | "terms" | "preferred" }
  | { kind: "window"; window: LoadingWindowRule | null };

type CustomerRulesCardProps = {
  group: CustomerGroup;
  /**
   * The caller holds the fold state, which lets it open one card and close another in the same
   * step.
   */
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  canEdit: boolean;
  /**
   * Used to turn the ids of preferred drivers into names.
   */
  drivers: readonly FleetDriver[];
  /**
   * Used to turn the vehicle type id of a price into its label.
   */
  vehicleTypes: readonly { id: string; label: string }[];
  onEdit: (edit: CustomerEdit) => void;
};

/** Everything agreed with one customer, folded up to a line. */
export function CustomerRulesCard({ group, isOpen, onOpenChange, ...props }: CustomerRulesCardProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const tCustomers = useTranslations("fleetManagement.companyRules.customerView");
  // Agreement facts come first, then drivers, then windows. Lines with a count need it for their
  // translation, the others are a plain key. A customer with no agreement facts, two preferred
  // drivers and one window gets two facts; with none at all the heading falls back to
  // "nothingYet".
  const summary = [
    ...summarizeCustomerAgreement(group).map((line) =>
      "count" in line ? t(`agreement.${line.key}`, { count: line.count }) : t(`agreement.${line.key}`),
    ),
    ...(group.preferred ? [tCustomers("driverCount", { count: group.preferred.driverIds.length })] : []),
    ...(group.windows.length > 0 ? [tCustomers("windowCount", { count: group.windows.length })] : []),
  ];
  // Agreements are stored under a CRM account id, so a customer without one gets no agreement
  // sections, where an edit could not be saved.
  return (
    <Collapsible open={isOpen} onOpenChange={onOpenChange} className="rounded-2xl bg-white">
      <h3>
        <CollapsibleTrigger className="group flex min-h-16 w-full items-center gap-4 rounded-2xl px-6 py-3 text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
          <span className="min-w-0 flex-1">
            <span className="block font-semibold text-base">{group.name}</span>
            <span className="block text-sm text-trovela-grey">{joinFacts(summary) || tCustomers("nothingYet")}</span>
          </span>
          <ChevronDown
            aria-hidden="true"
            className="size-5 shrink-0 text-trovela-grey transition-transform group-data-panel-open:rotate-180"
          />
        </CollapsibleTrigger>
      </h3>
      <CollapsibleContent>
        <div className="flex flex-col gap-6 px-6 pt-2 pb-6">
          {group.crmAccountId !== null && <AgreementSections group={group} {...props} />}
          <LoadingWindows group={group} {...props} />
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
}

/**
 * The sections get everything but the fold state, which stays with the card.
 */
type SectionProps = Omit<CustomerRulesCardProps, "isOpen" | "onOpenChange">;

/**
 * Prices, terms, diesel clause and preferred drivers of a customer who has a CRM account. The
 * agreement itself may still be missing, and each row then shows its empty text.
 */
function AgreementSections({ group, canEdit, drivers, vehicleTypes, onEdit }: SectionProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const tCustomers = useTranslations("fleetManagement.companyRules.customerView");
  const locale = useLocale();
  // The group wraps the agreement in an entry of its own, and that entry is null for a customer
  // with none, so this may be undefined in everything below.
  const agreement = group.agreement?.agreement;
  // A driver who is no longer in the list still takes his place in the row, under a general label
  // instead of a name.
  const driverName = (id: string) => drivers.find((driver) => driver.id === id)?.name ?? t("formerDriver");
  // Builds the handler for a row, or undefined for readers, so the right to edit is decided here
  // once for all rows of these sections.
  const opens = (edit: CustomerEdit) => (canEdit ? () => onEdit(edit) : undefined);
  const diesel = agreement?.dieselClause;
  // The diesel row prefers the base month and falls back to the base value, so a share of 30 with
  // the month 2026-01 is described by those two even if a value were stored as well.
  return (
    <>
      <RulesSection
        title={tCustomers("prices")}
        action={
          canEdit && <AddButton onClick={opens({ kind: "price", price: null })}>{t("agreement.price.add")}</AddButton>
        }
      >
        {!agreement?.prices.length && <Nothing>{tCustomers("noPrices")}</Nothing>}
        {agreement?.prices.map((price) => {
          // Undefined both for a price without a vehicle type and for a type that is not in the
          // list; the next line tells the two apart.
          const vehicle = vehicleTypes.find(({ id }) => id === price.vehicleTypeId)?.label;
          // An unknown type is shown by its id, so the limit to a vehicle does not vanish from the
          // row. Type "t1" missing from the list and the note "nights" give "t1" and "nights"; no
          // type and no note leave the list empty and the line out.
          const details = [price.vehicleTypeId ? (vehicle ?? price.vehicleTypeId) : null, price.note].filter(Boolean);
          // The key is the content of the price, so an edited price counts as a new row.
          return (
            <RulesListRow key={JSON.stringify(price)} onClick={opens({ kind: "price", price })}>
              <span className="flex items-center gap-4">
                <span className="min-w-0 flex-1">
                  <span className="block font-medium">{price.label}</span>
                  {details.length > 0 && <span className="block text-trovela-grey">{joinFacts(details)}</span>}
                </span>
                <span className="shrink-0 tabular-nums">
                  {formatMoney(price.amountCents, "EUR", locale)} {t(`agreement.units.${price.unit}`)}
                </span>
              </span>
            </RulesListRow>
          );
        })}
      </RulesSection>
      <RulesSection title={tCustomers("terms")}>
        <RulesValueRow
          label={tCustomers("termsLabel")}
          value={<TermsText agreement={agreement} />}
          onClick={opens({ kind: "terms" })}
        />
        <RulesValueRow
          label={t("agreement.summary.diesel")}
          value={
            diesel
              ? tCustomers("diesel", {
                  share: diesel.dieselSharePercent.toLocaleString(locale),
                  base: diesel.baseMonth ?? (diesel.baseValue ?? 0).toLocaleString(locale),
                })
              : tCustomers("none")
          }
          onClick={opens({ kind: "diesel" })}
        />
        <RulesValueRow
          label={tCustomers("preferred")}
          value={group.preferred?.driverIds.map(driverName).join(", ") ?? tCustomers("none")}
          onClick={opens({ kind: "preferred" })}
        />
      </RulesSection>
    </>
  );
}

/**
 * Puts the general terms into one text with a line for each term that is set.
 */
function TermsText({ agreement }: { agreement: CustomerAgreement | undefined }) {
  const t = useTranslations("fleetManagement.companyRules.agreement");
  const tCustomers = useTranslations("fleetManagement.companyRules.customerView");
  const locale = useLocale();
  // The day is read as midnight UTC and also formatted in UTC. In a zone west of it, 2026-03-01
  // would otherwise appear as the last day of February.
  const day = (date: string) => dateFormats(locale, "UTC").date(new Date(`${date}T00:00:00Z`));
  if (!agreement) return tCustomers("none");
  const { palletExchange, palletNote, requiredDocuments, paymentTermDays, validFrom, validUntil, note } = agreement;
  // Terms that are not set become false, null or empty and are filtered out. The payment term is
  // compared with null so that 0 days is still stated. The pallet note is shown only together with
  // an exchange, as "exchange: note".
  const lines = [
    palletExchange !== "none" && [t(`pallets.${palletExchange}`), palletNote].filter(Boolean).join(": "),
    joinWords(requiredDocuments.map((paper) => t(`documents.${paper}`))),
    paymentTermDays !== null && t("summary.paymentTerm", { count: paymentTermDays }),
    validFrom && `${t("terms.validFrom")} ${day(validFrom)}`,
    validUntil && `${t("terms.validUntil")} ${day(validUntil)}`,
    note,
  ].filter(Boolean);
  // An agreement in which none of these terms is set reads the same as no agreement.
  return lines.join("\n") || tCustomers("none");
}

/**
 * Windows come from the group itself and not from its agreement, which is why they do not depend
 * on a CRM account.
 */
function LoadingWindows({ group, canEdit, onEdit }: SectionProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const tCustomers = useTranslations("fleetManagement.companyRules.customerView");
  const dayName = useWeekdayName("short");
  return (
    <RulesSection
      title={tCustomers("windows")}
      action={
        canEdit && (
          <AddButton onClick={() => onEdit({ kind: "window", window: null })}>{t("loadingWindows.add")}</AddButton>
        )
      }
    >
      {group.windows.length === 0 && <Nothing>{tCustomers("noWindows")}</Nothing>}
      {group.windows.map((window) => (
        <RulesValueRow
          key={JSON.stringify(window)}
          label={`${window.from}–${window.to}`}
          value={joinFacts([joinWords(window.weekdays.map(dayName)), window.site, window.note])}
          onClick={canEdit ? () => onEdit({ kind: "window", window }) : undefined}
        />
      ))}
    </RulesSection>
  );
}

/**
 * Stands in a section that has no entries yet.
 */
const Nothing = ({ children }: { children: ReactNode }) => (
  <p className="px-4 py-3.5 text-sm text-trovela-grey">{children}</p>
);

/**
 * The handler may be undefined because opens returns that for readers, though the button is
 * rendered only for those who can edit.
 */
const AddButton = ({ onClick, children }: { onClick: (() => void) | undefined; children: ReactNode }) => (
  <Button variant="ghost" size="chat" onClick={onClick}>
    <Plus aria-hidden="true" />
    {children}
  </Button>
);
