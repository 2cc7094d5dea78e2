/*
 * Shows a customer's favourite carriers in a table, with a picker for the one asked first and
 * dialogs to add, inspect or remove one. The exported page finds the active organization and
 * passes its id to the inner component, which loads the list under that id and holds the interface
 * state. Table and picker report back to that component, which sends their changes through one
 * shared hook, so both learn of a running change. A removal goes out at once, or waits for
 * confirmation when the favourite has direct requests enabled.
 */
import { useQuery } from "@tanstack/react-query";
import { Heart, Plus } from "lucide-react";
import { useId, useState } from "react";
import type { FavoriteTransportCompany } from "#app/orders/favorites";
import {
  choiceFromSelectValue,
  defaultPreferenceSelectValue,
  transportCompanyFavoritesQueryOptions,
  useFavoriteChanges,
} from "#app/orders/favorites";
import { hasFailedToLoad, useSession } from "#app/runtime";
import { FleetTabHeader, useOpened } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { cn, Skeleton } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import {
  ADMINISTRATION_SURFACE_CLASS,
  AdministrationSurface,
  EmptyState,
  LoadFailure,
  ToolbarButton,
} from "#ui/tables";
import { AddFavoriteDialog } from "../components/add-favorite-dialog";
import { FavoritesTable } from "../components/favorites-table";
import { FleetDetailDrawer } from "../components/fleet-detail-drawer";

type FavoritesPageProps = {
  workspace: "personal" | "business";
  /** Begins with the search for another favourite. */
  adds?: boolean;
};

/** The carriers that a customer keeps at hand, and the one who is asked first for new orders. */
export function FavoritesPage({ workspace, adds = false }: FavoritesPageProps) {
  const organizationId = useSession().data?.session.activeOrganizationId;
  // Without an active organization nothing is drawn, so the inner component can rely on a
  // non-empty id.
  if (!organizationId) return null;
  // The key remounts everything when the organization changes; otherwise an open drawer or a
  // waiting removal would still hold a carrier of the previous organization.
  return <Favorites key={organizationId} organizationId={organizationId} workspace={workspace} adds={adds} />;
}

function Favorites({ organizationId, workspace, adds }: Required<FavoritesPageProps> & { organizationId: string }) {
  const t = useTranslations("favoriteProviders");
  const query = useQuery(transportCompanyFavoritesQueryOptions(organizationId));
  const { data } = query;
  const { set, setDefault, isChanging } = useFavoriteChanges();
  // `adds` is only the starting value: once mounted, a changed prop neither opens nor closes the
  // dialog.
  const [isAdding, setAdding] = useState(adds);
  const shown = useOpened<FavoriteTransportCompany>();
  // Filled only for favourites with direct requests enabled; the others are removed straight from
  // the table. The dialog is closed by the success callback, so a failed removal leaves it open
  // for another try.
  const leaving = useOpened<FavoriteTransportCompany>();
  // Empty while loading, after a failed load and for a list without entries alike. The branches
  // below therefore test `data` before showing the empty state, and failure only after that, so a
  // failed refetch leaves the held list on screen.
  const favorites = data?.favorites ?? [];

  // Goes into the header once there are favourites and into the empty state otherwise, so it never
  // shows twice.
  const addButton = <ToolbarButton isMain icon={Plus} label={t("addFavorite")} onClick={() => setAdding(true)} />;
  return (
    <div
      className={cn(
        ADMINISTRATION_SURFACE_CLASS,
        workspace === "personal" && "mx-auto max-w-(--admin-width) p-4 sm:p-6 lg:p-8",
      )}
    >
      <FleetTabHeader
        isPage
        title={t("title")}
        actions={
          favorites.length > 0 && (
            <>
              <CheckoutDefault
                value={defaultPreferenceSelectValue(data?.defaultDispatchPreference, favorites)}
                favorites={favorites}
                disabled={isChanging}
                onChange={(value) => setDefault.mutate(choiceFromSelectValue(value))}
              />
              {addButton}
            </>
          )
        }
      />
      {favorites.length > 0 ? (
        <FavoritesTable
          favorites={favorites}
          canRequest={workspace === "business"}
          isChanging={isChanging}
          onOpen={shown.open}
          onSetDefault={({ id }) => setDefault.mutate({ kind: "favorite", organizationId: id })}
          onRemove={(favorite) =>
            favorite.directRequestsEnabled ? leaving.open(favorite) : set.mutate({ id: favorite.id, isFavorite: false })
          }
        />
      ) : data ? (
        <AdministrationSurface>
          <EmptyState icon={Heart} title={t("empty")} description={t("searchDescription")} action={addButton} />
        </AdministrationSurface>
      ) : hasFailedToLoad(query) ? (
        <LoadFailure message={t("loadFailed")} onRetry={query.refetch} />
      ) : (
        <Skeleton className="h-56 rounded-xl" />
      )}
      <AddFavoriteDialog
        open={isAdding}
        onOpenChange={setAdding}
        organizationId={organizationId}
        favoriteIds={favorites.map(({ id }) => id)}
      />
      <ConfirmDialog
        open={leaving.isOpen}
        title={t("removeTitle", { name: leaving.content?.name ?? "" })}
        description={t("disconnectNotice")}
        cancelLabel={t("cancel")}
        confirmLabel={t(set.isPending ? "removing" : "remove")}
        isDestructive
        isPending={set.isPending}
        onConfirm={() =>
          leaving.content && set.mutate({ id: leaving.content.id, isFavorite: false }, { onSuccess: leaving.close })
        }
        onClose={leaving.close}
      />
      <FleetDetailDrawer
        open={shown.isOpen}
        onOpenChange={(isOpen) => isOpen || shown.close()}
        company={shown.content}
      />
    </div>
  );
}

type CheckoutDefaultProps = {
  /**
   * Expected to be a key of `labels` below: "none", "all" or "org:" followed by a favourite's id.
   */
  value: string;
  favorites: readonly FavoriteTransportCompany[];
  disabled: boolean;
  onChange: (value: string) => void;
};

/** Who is asked first for new orders, unless their customer says otherwise. */
function CheckoutDefault({ value, favorites, disabled, onChange }: CheckoutDefaultProps) {
  const t = useTranslations("favoriteProviders");
  const id = useId();
  // Supplies both the options and the text of the closed picker. A favourite with id "a1" gets the
  // key "org:a1"; the prefix keeps ids from clashing with "none" and "all", and keeps numeric ids
  // from being sorted ahead of them.
  const labels: Record<string, string> = {
    none: t("checkoutDefaultNone"),
    all: t("checkoutDefaultAllFavorites"),
    ...Object.fromEntries(favorites.map((favorite) => [`org:${favorite.id}`, favorite.name])),
  };
  // The select may report null; that and an empty string are dropped before `onChange` is called.
  return (
    <div className="flex items-center gap-2">
      <label htmlFor={id} className="text-sm text-trovela-grey">
        {t("checkoutDefault")}
      </label>
      <Select value={value} disabled={disabled} onValueChange={(next: string | null) => next && onChange(next)}>
        <SelectTrigger id={id} size="sm" className="w-56">
          <SelectValue>{labels[value]}</SelectValue>
        </SelectTrigger>
        <SelectContent>
          {Object.entries(labels).map(([option, label]) => (
            <SelectItem key={option} value={option} className="text-sm">
              {label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}
