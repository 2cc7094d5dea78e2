/*
 * Frames the editing of an order: dialog, form, messages and save bar. The form is mounted only
 * while the dialog is open, and useOrderEdit holds its values, changes, route and saving state.
 * OrderEditFields changes that shared object, and SaveBar reads it to say what would be stored or
 * what is still in the way. Submitting calls edit.save(), and onSaved then shows a toast, closes
 * the dialog and tells the caller.
 */
import type { MissingContact } from "#app/orders";
import { EditorDialog, useUnsavedChanges } from "#app/runtime/records";
import type { Order, OrderRouteProgress } from "#sdk/gen/orders/v1/order_pb";
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { type OrderEdit, useOrderEdit } from "../data/use-order-edit";
import { useStopSettings } from "../data/use-stop-settings";
import { isDriverTold } from "../rules/order-edit-changes";
import { OrderEditFields } from "./order-edit-fields";
import { PartnerAskedAgain } from "./partner-asked-again";

type OrderEditFormProps = {
  order: Order;
  routeProgress: OrderRouteProgress | undefined;
  /** The form opens where it is added. */
  missingContact?: MissingContact | undefined;
  onSuccess: () => void;
};

type OrderEditDialogProps = OrderEditFormProps & { open: boolean; onOpenChange: (open: boolean) => void };

/** Changes a fleet's own order: where and when, what, with which vehicle, and what the driver has to know. */
export function OrderEditDialog({ open, onOpenChange, onSuccess, ...form }: OrderEditDialogProps) {
  const t = useTranslations("orderEdit");
  const close = () => onOpenChange(false);
  return (
    <EditorDialog open={open} onClose={close} className="max-w-3xl gap-0 overflow-hidden p-0">
      <DialogTitle className="border-b px-6 py-5">{t("title")}</DialogTitle>
      {open && (
        <OrderEditForm
          {...form}
          onSuccess={() => {
            // Closes first, so the form is on its way out before the caller reacts to the saved
            // order.
            close();
            onSuccess();
          }}
        />
      )}
    </EditorDialog>
  );
}

function OrderEditForm({ order, routeProgress, missingContact, onSuccess }: OrderEditFormProps) {
  const t = useTranslations("orderEdit");
  // Until the settings have loaded, stop activities count as switched off.
  const { data: stopSettings } = useStopSettings(order.organizationId);
  const edit = useOrderEdit({
    order,
    routeProgress,
    stopActivitiesEnabled: stopSettings?.activities ?? false,
    // Reads edit, which is declared by this very statement. That works because the callback runs
    // after a save, when edit has long been assigned; it must not be called during the hook
    // itself. The toast judges by the saved order, whereas the save bar judges by the order as it
    // was given.
    onSaved(saved) {
      toast.success(t("saved"), isDriverTold(saved, edit.changes) ? { description: t("driverNotified") } : {});
      onSuccess();
    },
  });
  // The list of changes decides whether there is something to lose, so a value put back to what it
  // was counts as far as useOrderEdit still lists it.
  useUnsavedChanges(edit.changes.length > 0, edit.isSaving);

  return (
    <form
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        event.preventDefault();
        edit.save();
      }}
    >
      <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto px-6 py-5">
        <fieldset disabled={edit.isSaving} className="m-0 min-w-0 border-0 p-0">
          <OrderEditFields
            order={order}
            edit={edit}
            stopSettings={stopSettings}
            pickup={routeProgress?.waypoints[0]}
            missingContact={missingContact}
          />
        </fieldset>
      </div>
      <div className="flex flex-col gap-3 border-t px-6 py-4">
        {edit.problem && (
          <p role="alert" className="text-destructive text-sm">
            {edit.problem}
          </p>
        )}
        {/* A new route says so itself. */}
        {!edit.route.routeDirty && <PartnerAskedAgain order={order} pickupAt={edit.pickupAt} />}
        <SaveBar edit={edit} isDriverTold={isDriverTold(order, edit.changes)} />
      </div>
    </form>
  );
}

/** What is about to be stored, or what keeps it from that. */
function SaveBar({ edit, isDriverTold }: { edit: OrderEdit; isDriverTold: boolean }) {
  const t = useTranslations("orderEdit");
  const { changes, route, isSaving } = edit;
  // Becomes the stop's number as the user counts, with 0 for none: findIndex gives -1 without a
  // match, so the sum is 0, and a match at index 1 gives stop 2.
  const areaStop = route.stops.findIndex(({ locationPrecision }) => locationPrecision === "area") + 1;

  // The order of the checks matters: a stop known just by its area is named by number before the
  // general message about an incomplete route, and both come before the list of changes.
  function summary(): string {
    if (areaStop > 0) return t("areaStopIncomplete", { number: areaStop });
    if (!route.isValid) return t("routeIncomplete");
    if (changes.length === 0) return t("noChanges");
    const fields = joinWords(changes.map((change) => t(`changes.${change}`)));
    // The note about the driver drops out when it is false. If the first text already ends in a
    // full stop, joining gives two in a row, and the replacement makes them one.
    return [t("changed", { fields }), isDriverTold && t("driverNotified")]
      .filter(Boolean)
      .join(". ")
      .replace("..", ".");
  }

  return (
    <div className="flex flex-wrap items-center gap-3">
      <p className="min-w-0 flex-1 text-sm text-trovela-grey">{summary()}</p>
      <Button type="submit" size="sm" disabled={!edit.canSave}>
        {isSaving && <Spinner className="size-4" />}
        {t("save")}
      </Button>
    </div>
  );
}
