/*
 * Shows the range of visible orders and offers page size and neighbouring pages. It keeps no page
 * or size of its own: the buttons and the select report the wish to the caller, and the numbers
 * change when new props arrive. The select's code is loaded through LateTrigger, with a button of
 * the same look in its place until then.
 */
import { ChevronDown } from "lucide-react";
import { ORDER_PAGE_SIZES } from "#app/orders";
import { useLocale, useTranslations } from "#ui/environment";
import { loadSelect, selectTriggerVariants } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import { LateTrigger } from "#ui/overlays";

type OrdersPaginationProps = {
  /**
   * Counted from 1; at 1 the button for the previous page is disabled.
   */
  page: number;
  pageSize: number;
  /**
   * Orders on all pages together, not on this one.
   */
  total: number;
  /** Not so where the page could not be loaded. */
  showsRows: boolean;
  /**
   * Gets the number of the wanted page, one less or one more than the current.
   */
  onPage: (page: number) => void;
  /**
   * Not called when the select reports an empty value.
   */
  onPageSize: (pageSize: number) => void;
};

/** Which orders are shown of how many, and the way to the others. */
export function OrdersPagination({ page, pageSize, total, showsRows, onPage, onPageSize }: OrdersPaginationProps) {
  const t = useTranslations("ordersList");
  const locale = useLocale();
  const number = (value: number) => value.toLocaleString(locale);
  // With 60 orders in pages of 25, page 3 runs from 51 to 60.
  const first = (page - 1) * pageSize + 1;
  // Capped by the total, since the last page is seldom full. The button for the next page relies
  // on it: it is disabled once this reaches the total.
  const last = Math.min(page * pageSize, total);
  return (
    <div
      data-page-foot=""
      className="flex flex-wrap items-center gap-x-3 gap-y-2 border-trovela-creme border-t bg-white px-4 py-1.5 text-sm text-trovela-grey"
    >
      <p role="status" className="me-auto tabular-nums">
        {showsRows && t("pagination.showing", { from: number(first), to: number(last), total: number(total) })}
      </p>
      <span id="orders-page-size" className="max-sm:sr-only">
        {t("pageSize")}
      </span>
      <LateTrigger
        load={loadSelect}
        popup="listbox"
        button={{
          "aria-labelledby": "orders-page-size",
          className: cn(selectTriggerVariants({ size: "sm" }), "h-9 w-20"),
          children: (
            <>
              <span>{pageSize}</span>
              <ChevronDown aria-hidden="true" className="size-4 shrink-0 opacity-50" />
            </>
          ),
        }}
      >
        {({ Select, SelectContent, SelectItem, SelectTrigger }, trigger) => (
          <Select value={pageSize} onValueChange={(size) => size && onPageSize(size)}>
            <SelectTrigger {...trigger} size="sm" icon={false} />
            <SelectContent>
              {ORDER_PAGE_SIZES.map((size) => (
                <SelectItem key={size} value={size} className="text-sm">
                  {size}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        )}
      </LateTrigger>
      <div className="flex gap-3 max-sm:ms-auto">
        <Button variant="outline" size="chat" disabled={page <= 1} onClick={() => onPage(page - 1)}>
          {t("pagination.prev")}
        </Button>
        <Button variant="outline" size="chat" disabled={last >= total} onClick={() => onPage(page + 1)}>
          {t("pagination.next")}
        </Button>
      </div>
    </div>
  );
}
