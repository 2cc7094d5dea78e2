/*
 * Lists the favourite carriers in a table with a name, a type and a column of actions. The table
 * changes nothing itself: opening a row, setting the default and removing are all handed to the
 * parent by callback. The action props pass through `FavoritesTable` as one bundle and are read in
 * `FavoriteRowActions`, once for each row.
 */
import { Ellipsis } from "lucide-react";
import { useMemo } from "react";
import type { FavoriteTransportCompany } from "#app/orders/favorites";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { DataTable, type DataTableColumn } from "#ui/tables";
import { ProviderName } from "./provider-name";

type FavoriteActions = {
  /** Businesses can ask a favourite for a transport directly. */
  canRequest: boolean;
  /**
   * One flag for the whole table: while it is set, the menu items for default and removal are
   * disabled in every row, not just in the one being changed.
   */
  isChanging: boolean;
  onSetDefault: (favorite: FavoriteTransportCompany) => void;
  onRemove: (favorite: FavoriteTransportCompany) => void;
};

type FavoritesTableProps = FavoriteActions & {
  favorites: readonly FavoriteTransportCompany[];
  onOpen: (favorite: FavoriteTransportCompany) => void;
};

/**
 * `actions` gathers everything except the list and `onOpen`, so a new field in `FavoriteActions`
 * reaches the rows without a change here.
 */
export function FavoritesTable({ favorites, onOpen, ...actions }: FavoritesTableProps) {
  const t = useTranslations("favoriteProviders");
  // Built anew on each render because the cells close over `actions` and `t`. If they were
  // memoized without those, the rows would keep an outdated `isChanging` or old callbacks.
  const columns: DataTableColumn<FavoriteTransportCompany>[] = [
    { id: "provider", header: t("provider"), cell: ({ row }) => <ProviderName provider={row.original} /> },
    {
      id: "type",
      header: t("type"),
      meta: { className: "w-64 text-trovela-grey" },
      // The type doubles as its translation key, so each possible value needs a text under
      // `favoriteProviders`. Without a type only the default badge can appear.
      cell: ({ row: { original } }) => (
        <span className="flex items-center gap-3">
          {original.type && t(original.type)}
          {original.isDefault && <Badge variant="secondary">{t("default")}</Badge>}
        </span>
      ),
    },
    {
      id: "actions",
      // The heading is hidden from view but still names the column for screen readers.
      header: () => <span className="sr-only">{t("actions")}</span>,
      meta: { className: "w-px whitespace-nowrap" },
      cell: ({ row }) => <FavoriteRowActions {...actions} favorite={row.original} />,
    },
  ];
  // The copy turns the readonly list into a plain array. It is memoized so that the table sees new
  // data only when `favorites` itself changes, not on each render.
  const data = useMemo(() => [...favorites], [favorites]);
  return (
    <DataTable
      appearance="administration"
      ariaLabel={t("title")}
      data={data}
      columns={columns}
      getRowId={({ id }) => id}
      onRowActivate={({ original }) => onOpen(original)}
    />
  );
}

function FavoriteRowActions({
  favorite,
  canRequest,
  isChanging,
  onSetDefault,
  onRemove,
}: FavoriteActions & { favorite: FavoriteTransportCompany }) {
  const t = useTranslations("favoriteProviders");
  // The request link needs both the viewer's right to request and a carrier with direct requests
  // enabled. The id is encoded so that a character such as `&` stays part of the value: `a&b`
  // becomes `a%26b`. The current default has no item to make it the default again, but it can
  // still be removed.
  return (
    <div className="flex items-center justify-end gap-2">
      {canRequest && favorite.directRequestsEnabled && (
        <Button asChild variant="outline" size="chat">
          <DashboardLink href={`/business?carrier=${encodeURIComponent(favorite.id)}`}>
            {t("requestTransport")}
          </DashboardLink>
        </Button>
      )}
      <DropdownMenu>
        <DropdownMenuTrigger
          render={<Button variant="ghost" size="icon" className="size-9" />}
          aria-label={t("actionsFor", { name: favorite.name })}
        >
          <Ellipsis aria-hidden="true" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {!favorite.isDefault && (
            <DropdownMenuItem disabled={isChanging} onClick={() => onSetDefault(favorite)}>
              {t("setDefault")}
            </DropdownMenuItem>
          )}
          <DropdownMenuItem disabled={isChanging} className="text-destructive" onClick={() => onRemove(favorite)}>
            {t("remove")}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}
