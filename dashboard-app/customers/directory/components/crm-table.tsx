import { Contact, RotateCw, SearchX } from "lucide-react";
import type { ReactNode } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { EmptyState, RecordTable, type RecordTableColumn, TableCell, TableRow } from "#ui/tables";

type CrmTableProps<Data> = {
  label: string;
  help: ReactNode;
  columns: readonly RecordTableColumn<Data>[];
  list: { data?: unknown; isError: boolean; isFetching: boolean; refetch: () => unknown };
  records: readonly Data[];
  /** What is looked for; an empty list then says so. */
  search: string;
  /** Puts the records in alphabetical order; without it they stay as they come. */
  nameOf?: (record: Data) => string;
  /** The words of a record that a search looks at. */
  textOf: (record: Data) => string;
  getId: (record: Data) => string;
  onOpen: (record: Data) => void;
};

const LOADING_ROWS = ["1", "2", "3", "4", "5", "6"];

/** One tab of the directory: its records, and why there are none. */
export function CrmTable<Data>({
  label,
  help,
  columns,
  list,
  records,
  search,
  nameOf,
  textOf,
  getId,
  onOpen,
}: CrmTableProps<Data>) {
  const t = useTranslations("fleetCrmManager");
  const locale = useLocale();
  const wanted = search.trim().toLowerCase();
  const matching = records.filter((record) => textOf(record).toLowerCase().includes(wanted));
  const found = nameOf ? matching.sort((a, b) => nameOf(a).localeCompare(nameOf(b), locale)) : matching;

  if (list.isError && !list.data) {
    return (
      <div role="alert" className="flex flex-col items-center gap-4 rounded-xl bg-white p-12 text-sm">
        {t("loadFailed")}
        <Button variant="outline" size="chat" disabled={list.isFetching} onClick={() => list.refetch()}>
          <RotateCw aria-hidden="true" />
          {t("tryAgain")}
        </Button>
      </div>
    );
  }
  if (list.data && found.length === 0) {
    return (
      <div className="rounded-xl bg-white">
        {wanted ? (
          <EmptyState icon={SearchX} title={t("noMatch")} description={t("noMatchHint")} />
        ) : (
          <EmptyState icon={Contact} title={t("empty")} description={help} />
        )}
      </div>
    );
  }
  return (
    <div className="overflow-x-auto rounded-xl bg-white [&_table]:text-sm">
      <RecordTable
        ariaLabel={label}
        columns={columns}
        records={list.data ? found : undefined}
        loadingContent={LOADING_ROWS.map((row) => (
          <TableRow key={row}>
            <TableCell colSpan={columns.length}>
              <Skeleton className="h-8" />
            </TableCell>
          </TableRow>
        ))}
        getId={getId}
        getRowProps={() => ({ className: "group/row" })}
        onActivate={onOpen}
        size="compact"
        tone="brand"
        firstRows={20}
      />
    </div>
  );
}
