/*
 * Lists the fleet's named goods and lets those with mayEdit add, change, remove and restore them.
 * Writes go through catalog.change, which takes a function from the current catalog to the next
 * one, while the rows are mapped from catalog.data at each render. One dialog serves adding and
 * editing: openItem fills it, and save closes it on success or leaves it open with an error.
 * Removing asks for no confirmation and offers an undo in the toast instead.
 */
import { Package, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { useFleetItemCatalog } from "#app/fleet/vehicles";
import { type FleetNamedItem, mapFleetItemCatalog } from "#app/order-creation";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useOpened } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { AdministrationRowAction, EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import {
  type CargoItem,
  newCargoItem,
  toNamedItem,
  withChangedItem,
  withNamedItem,
  withoutNamedItem,
} from "../rules/cargo-item";
import { CargoItemDialog } from "./cargo-item-dialog";

type CargoItemsListProps = { organizationId: string | null | undefined; mayEdit: boolean };

/** The goods that the fleet has names for. */
export function CargoItemsList({ organizationId, mayEdit }: CargoItemsListProps) {
  const t = useTranslations("fleetManagement.services.items");
  const tList = useTranslations("fleetManagement.services.itemList");
  const locale = useLocale();
  const catalog = useFleetItemCatalog(organizationId);
  // The content mounts the dialog, isOpen shows it, and opening is its key, so that a new opening
  // starts with a fresh form instead of the values typed before.
  const dialog = useOpened<{ item: CargoItem; isNew: boolean }>();
  const [hasFailed, setFailed] = useState(false);
  // The empty fallback is not shown to anyone, since the returns below answer for missing data.
  // Further down, no items means a loaded catalog without named goods.
  const items = catalog.data ? mapFleetItemCatalog(catalog.data).namedItems : [];

  if (hasFailedToLoad(catalog)) return <LoadFailure message={tList("loadFailed")} onRetry={catalog.refetch} />;

  // Has to come after the failure check: a first load that failed has no data either and would
  // show this placeholder instead of the retry.
  if (!catalog.data) return <Skeleton className="h-40 w-full rounded-xl" />;

  async function save(item: CargoItem) {
    setFailed(false);
    try {
      // Hands over the item as it was when the dialog opened beside the edited one. For a new item
      // the first of them is the blank from newCargoItem.
      await catalog.change((current) => withChangedItem(current, dialog.content?.item ?? item, item));
    } catch {
      // No toast here, because the dialog shows the error itself. Returning early keeps it open
      // with everything that was typed.
      setFailed(true);
      return;
    }
    // Reached only when the change has gone through, so a closed dialog and the toast both stand
    // for a finished save.
    dialog.close();
    toast.success(tList("saved", { name: item.name }));
  }

  async function remove(item: FleetNamedItem) {
    try {
      // Only the id is needed to remove the item; the whole item stays in this closure for the
      // undo.
      await catalog.change((current) => withoutNamedItem(current, item.id));
    } catch {
      toast.error(tList("removeFailed", { name: item.name }));
      return;
    }
    toast.success(tList("removed", { name: item.name }), {
      actionProps: {
        children: tList("undo"),
        // Puts this one item back into the catalog that is current at the click, rather than
        // restoring an old copy of the whole catalog. A failure is caught here because nothing
        // awaits this promise.
        onClick: () => {
          catalog
            .change((current) => withNamedItem(current, toNamedItem(item)))
            .catch(() => toast.error(t("saveFailed")));
        },
      },
    });
  }

  const openItem = (item: CargoItem, isNew: boolean) => {
    // The flag lives in the list and outlasts the dialog, so without this a failed save would
    // still be reported when the next item is opened.
    setFailed(false);
    dialog.open({ item, isNew });
  };
  // Measures are stored as text with a decimal point; "120.5" reads "120,5" in a German locale.
  const measure = (text: string) => Number(text).toLocaleString(locale);
  // One element for two spots: beside the hint when there are goods, inside the empty state when
  // there are none. Without mayEdit it is false, which React renders as nothing.
  const add = mayEdit && (
    <Button
      variant="outline"
      size="chat"
      className="h-10"
      disabled={catalog.isSaving}
      onClick={() => openItem(newCargoItem(), true)}
    >
      <Plus aria-hidden="true" />
      {t("addItem")}
    </Button>
  );

  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center justify-between gap-4">
        <p className="text-sm text-trovela-grey">{tList("hint")}</p>
        {items.length > 0 && add}
      </div>
      {items.length === 0 ? (
        <div className="rounded-2xl bg-white">
          <EmptyState icon={Package} title={tList("emptyTitle")} description={tList("emptyDescription")} action={add} />
        </div>
      ) : (
        <ul className="rounded-2xl bg-white text-sm [&>*+*]:border-t">
          {items.map((item) => (
            <li key={item.id} className="group/row flex min-h-14 items-center gap-4 border-trovela-creme px-4 py-2">
              <div className="min-w-0 flex-1">
                <p className="truncate font-medium">{item.name}</p>
                <p className="text-trovela-grey text-xs tabular-nums">
                  {[item.lengthCm, item.widthCm, item.heightCm].map(measure).join(" × ")} cm ·{" "}
                  {measure(item.unitWeightKg)} kg
                </p>
              </div>
              {!item.enabled && <Badge variant="outline">{tList("hidden")}</Badge>}
              {mayEdit && (
                <div className="flex gap-1">
                  <AdministrationRowAction
                    label={tList("edit", { name: item.name })}
                    disabled={catalog.isSaving}
                    onClick={() => openItem(item, false)}
                  />
                  <AdministrationRowAction
                    label={tList("remove", { name: item.name })}
                    disabled={catalog.isSaving}
                    onClick={() => remove(item)}
                  >
                    <Trash2 aria-hidden="true" className="size-4" />
                  </AdministrationRowAction>
                </div>
              )}
            </li>
          ))}
        </ul>
      )}
      {dialog.content && (
        <CargoItemDialog
          key={dialog.opening}
          open={dialog.isOpen}
          {...dialog.content}
          isSaving={catalog.isSaving}
          saveError={hasFailed}
          onSave={save}
          onClose={dialog.close}
          onReload={() => {
            // Takes the error and its reload button away at once, without waiting for the refetch.
            setFailed(false);
            catalog.refetch();
          }}
        />
      )}
    </div>
  );
}
