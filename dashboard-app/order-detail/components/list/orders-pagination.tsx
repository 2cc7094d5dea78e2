import { ORDER_PAGE_SIZES } from "#app/order-detail";
import { useLocale, useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { Button } from "#ui/foundation";

type OrdersPaginationProps = {
  page: number;
  pageSize: number;
  total: number;
  onPage: (page: number) => void;
  onPageSize: (pageSize: number) => void;
};

/** Which orders are shown of how many, and the way to the others. */
export function OrdersPagination({ page, pageSize, total, onPage, onPageSize }: OrdersPaginationProps) {
  const t = useTranslations("ordersList");
  const locale = useLocale();
  const number = (value: number) => value.toLocaleString(locale);
  const first = (page - 1) * pageSize + 1;
  const last = Math.min(page * pageSize, total);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 border-trovela-creme border-t bg-white px-4 py-1.5 text-sm text-trovela-grey">
      <p role="status" className="me-auto tabular-nums">
        {total > 0 && t("pagination.showing", { from: number(first), to: number(last), total: number(total) })}
      </p>
      <span id="orders-page-size" className="max-sm:sr-only">
        {t("pageSize")}
      </span>
      <Select value={pageSize} onValueChange={(size) => size && onPageSize(size)}>
        <SelectTrigger size="sm" aria-labelledby="orders-page-size" className="h-9 w-20">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          {ORDER_PAGE_SIZES.map((size) => (
            <SelectItem key={size} value={size} className="text-sm">
              {size}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      <Button variant="outline" size="chat" disabled={page <= 1} onClick={() => onPage(page - 1)}>
        {t("pagination.prev")}
      </Button>
      <Button variant="outline" size="chat" disabled={last >= total} onClick={() => onPage(page + 1)}>
        {t("pagination.next")}
      </Button>
    </div>
  );
}
