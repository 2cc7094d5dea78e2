import type { UseQueryResult } from "@tanstack/react-query";
import { Contact, SearchX } from "lucide-react";
import type { ReactNode } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { type ListSearch, useListSearch } from "#app/runtime/reading";
import { useLocale, useTranslations } from "#ui/environment";
import { EmptyState, LoadFailure, RecordTable, type RecordTableColumn } from "#ui/tables";

type CrmTableProps<Data> = {
  label: string;
  help: ReactNode;
  columns: readonly RecordTableColumn<Data>[];
  list: UseQueryResult<{ nextPageToken: string }>;
  records: readonly Data[];
  /** Finds what is looked for behind the first page. */
  further?: ListSearch<Data>["further"];
  /** The words of the records are still being read. */
  isNaming?: boolean;
  /** What is looked for; an empty list then says so. */
  search: string;
  /** Puts the records in alphabetical order; without it they stay as they come. */
  nameOf?: (record: Data) => string;
  /** The words of a record that a search looks at. */
  textOf: (record: Data) => string;
  onOpen: (record: Data) => void;
};

/** One tab of the directory: its records, and why there are none. */
export function CrmTable<Data extends { id: string }>({
  label,
  help,
  columns,
  list,
  records,
  further,
  isNaming,
  search,
  nameOf,
  textOf,
  onOpen,
}: CrmTableProps<Data>) {
  const t = useTranslations("fleetCrmManager");
  const locale = useLocale();
  const wanted = search.trim().toLowerCase();
  const reading = useListSearch({
    listed: list.data && records,
    hasMore: Boolean(list.data?.nextPageToken),
    text: search,
    fits: (record) => textOf(record).toLowerCase().includes(wanted),
    further,
  });
  const found = isNaming && reading.data?.length === 0 ? undefined : reading.data;
  if (nameOf) found?.sort((a, b) => nameOf(a).localeCompare(nameOf(b), locale));

  if (hasFailedToLoad(list)) return <LoadFailure message={t("loadFailed")} onRetry={list.refetch} />;
  if (reading.hasFailed) return <LoadFailure message={t("loadFailed")} onRetry={reading.refetch} />;
  if (found?.length === 0) {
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
        records={found}
        getId={({ id }) => id}
        rowClassName="group/row h-12"
        onActivate={onOpen}
        size="compact"
        tone="brand"
        firstRows={20}
      />
      {/* In alphabetical order they would pass for all, and whoever is missing would be entered again. */}
      {found && !wanted && further && list.data?.nextPageToken && (
        <p className="px-4 py-3 text-sm text-trovela-grey">{t("firstShown", { count: found.length })}</p>
      )}
    </div>
  );
}
