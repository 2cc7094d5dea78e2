/*
 * Searches transport companies while somebody types and offers the matches as a radio group. The
 * typed text is local state; a trimmed and delayed copy of it drives the query, whose answer is
 * turned into carrier references. The chosen carrier belongs to the caller and is merged into the
 * matches, so it remains listed whatever the search returns.
 */
import { useQuery } from "@connectrpc/connect-query";
import { keepPreviousData } from "@tanstack/react-query";
import { useState } from "react";
import { type CarrierRef, carrierFromTransportCompany } from "#app/orders/carriers";
import { OrgAvatar } from "#app/orders/route";
import { hasFailedToLoad, orderTransport as transport, useDebouncedValue } from "#app/runtime";
import { type SearchTransportCompaniesResponse, TransportCompanyService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { SearchField } from "#ui/tables";
import { moveInRadioGroup } from "./radio-keys";

/**
 * Sent along as the limit of the search. The list can be one longer, when the chosen company is
 * not among the matches: 8 found and 1 chosen make 9 rows.
 */
const MAX_COMPANIES = 8;
/**
 * Companies that give no carrier reference become an empty array, which flatMap drops, so fewer
 * rows than companies can result.
 */
const readCarriers = ({ companies }: SearchTransportCompaniesResponse) =>
  companies.flatMap((company) => carrierFromTransportCompany(company) ?? []);

type PartnerPickerProps = { value: CarrierRef | null; onChange: (carrier: CarrierRef) => void };

/** Finds another company on the platform to hand an order to. */
export function PartnerPicker({ value, onChange }: PartnerPickerProps) {
  const t = useTranslations("dispatchBoard.assignDrawer");
  const [text, setText] = useState("");
  // Waits 250 ms after the last change. Trimming comes first, so a space typed at the end does not
  // start another search.
  const query = useDebouncedValue(text.trim(), 250);
  // An empty query sends no request. While a new query loads, the previous matches stay on screen
  // instead of the list collapsing between keystrokes.
  const companies = useQuery(
    TransportCompanyService.method.searchTransportCompanies,
    { query, limit: MAX_COMPANIES },
    {
      transport,
      enabled: query !== "",
      select: readCarriers,
      placeholderData: keepPreviousData,
      meta: { silent: true },
    },
  );
  const { data } = companies;
  const hasFailed = hasFailedToLoad(companies);
  // The empty query is handled apart because kept data from the last search could otherwise still
  // show after the field is cleared.
  const found = query === "" ? [] : (data ?? []);
  // The chosen company stays in sight while somebody looks for another one.
  const shown =
    value && !found.some(({ organizationId }) => organizationId === value.organizationId) ? [value, ...found] : found;
  return (
    <div className="flex flex-col gap-2">
      <SearchField label={t("partnerSearch")} value={text} onChange={setText} />
      {hasFailed && (
        <p role="alert" className="text-destructive text-sm">
          {t("partnerFailed")}
        </p>
      )}
      {shown.length === 0 && !hasFailed && (
        <p role="status" className="text-sm text-trovela-grey">
          {t(query !== "" && data ? "partnerNone" : "partnerHint")}
        </p>
      )}
      <div role="radiogroup" aria-label={t("partner")} onKeyDown={moveInRadioGroup} className="flex flex-col gap-0.5">
        {shown.map((carrier, index) => {
          // Compared by organization id, since a search answer builds new objects for the same
          // company. The selected row is the group's one tab stop, or the first row while nothing
          // is chosen; the arrow keys lead to the others.
          const isSelected = carrier.organizationId === value?.organizationId;
          return (
            // biome-ignore lint/a11y/useSemanticElements: a native radio button could not hold a row.
            <button
              key={carrier.organizationId}
              type="button"
              role="radio"
              aria-checked={isSelected}
              tabIndex={isSelected || (!value && index === 0) ? 0 : -1}
              onClick={() => onChange(carrier)}
              className={cn(
                "flex items-center gap-3 rounded-lg border border-transparent px-2.5 py-2 text-start text-sm outline-none",
                "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
                isSelected && "border-trovela-navy bg-trovela-surface",
              )}
            >
              <OrgAvatar name={carrier.name} logoUrl={carrier.logo} />
              <span className="min-w-0">
                <span className="block truncate font-medium">{carrier.name}</span>
                <span className="block truncate text-trovela-grey text-xs">{carrier.slug}</span>
              </span>
            </button>
          );
        })}
      </div>
    </div>
  );
}
