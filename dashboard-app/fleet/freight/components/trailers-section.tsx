/*
 * Lists a fleet's trailers and lets those who may edit add, change and archive them. The row
 * actions and the add button choose a trailer, or none, and open a dialog with TrailerForm;
 * archiving happens straight from the row. Both changes make the freight queries be read again
 * once they settle, which refreshes the table and the versions that later changes are sent under.
 * The list can therefore change under an open form, and TrailerForm keeps the trailer it began
 * with to tell the user's edits from what was stored meanwhile.
 */
import { Archive, Pencil, Plus } from "lucide-react";
import { type FormEvent, useMemo, useState } from "react";
import { formatLicensePlate, LicensePlate, parseGermanLicensePlate } from "#app/fleet/vehicle-types";
import { hasFailedToLoad } from "#app/runtime/queries";
import { EditorDialog, laidOver, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import type { FleetTrailer } from "#sdk/gen/vehicles/v1/freight_pb";
import { useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import { DialogClose, DialogFooter, DialogTitle } from "#ui/overlays";
import { AdministrationRowAction, DataTable, type DataTableColumn, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useArchiveTrailer, useFleetTrailers, useSaveTrailer } from "../data/use-freight";

/**
 * Kept outside the component so that the table gets the same function on each render.
 */
const idOf = ({ id }: FleetTrailer) => id;

/** The fleet's trailers. Vehicles name one as their usual trailer. */
export function TrailersSection({ organizationId, mayEdit }: { organizationId: string | null; mayEdit: boolean }) {
  const t = useTranslations("fleetManagement.vehicles");
  const trailers = useFleetTrailers(organizationId);
  // One mutation serves all rows, so while one trailer is being archived the archive buttons of
  // the others are disabled too.
  const { mutate: archive, isPending: isArchiving } = useArchiveTrailer();
  // Null stands for a new trailer. Closing the dialog leaves this value as it is and only changes
  // `isOpen`.
  const [edited, setEdited] = useState<FleetTrailer | null>(null);
  const [isOpen, setOpen] = useState(false);

  // The cells read `mayEdit` and `isArchiving`, so both must be dependencies; otherwise the
  // buttons would keep an outdated state.
  const columns = useMemo<DataTableColumn<FleetTrailer>[]>(() => {
    const edit = (trailer: FleetTrailer) => {
      setEdited(trailer);
      setOpen(true);
    };
    // Passes on the trailer as it was listed, because archiving needs its version as well as its
    // id.
    const putAway = (trailer: FleetTrailer) =>
      archive(
        { organizationId: trailer.organizationId, trailer },
        {
          onSuccess: () => toast.success(t("freight.trailer.archived", { trailer: trailer.label })),
          onError: () => toast.error(t("freight.trailer.failed")),
        },
      );
    return [
      { id: "label", header: t("freight.trailer.label"), cell: ({ row }) => row.original.label },
      {
        id: "plate",
        header: t("freight.trailer.plate"),
        cell: ({ row: { original } }) =>
          original.licensePlate ? (
            <LicensePlate plate={original.licensePlate} country={original.licensePlateCountry} />
          ) : (
            "—"
          ),
      },
      {
        id: "actions",
        // The column has no visible heading, but screen readers still get a name for it.
        header: () => <span className="sr-only">{t("columns.actions")}</span>,
        cell: ({ row: { original } }) =>
          mayEdit && (
            <span className="flex justify-end gap-1">
              <AdministrationRowAction
                label={`${t("freight.trailer.edit")}: ${original.label}`}
                title={t("freight.trailer.edit")}
                onClick={() => edit(original)}
              >
                <Pencil aria-hidden="true" className="size-4" />
              </AdministrationRowAction>
              <AdministrationRowAction
                label={`${t("freight.trailer.archive")}: ${original.label}`}
                title={t("freight.trailer.archive")}
                disabled={isArchiving}
                onClick={() => putAway(original)}
              >
                <Archive aria-hidden="true" className="size-4" />
              </AdministrationRowAction>
            </span>
          ),
      },
    ];
  }, [t, archive, isArchiving, mayEdit]);

  // Hides the section only when the list is known to be empty and the user can't add to it. While
  // loading or after a failure `data` is undefined, the comparison is false, and the heading or
  // the failure notice can show.
  if (trailers.data?.length === 0 && !mayEdit) return null;
  return (
    <section className="flex flex-col gap-3">
      <header className="flex items-center justify-between gap-2">
        <h3 className="font-semibold text-lg">{t("freight.trailer.title")}</h3>
        {mayEdit && (
          <Button
            variant="outline"
            size="chat"
            onClick={() => {
              // Clears the trailer that was edited last; otherwise the dialog would open with its
              // title and data.
              setEdited(null);
              setOpen(true);
            }}
          >
            <Plus aria-hidden="true" />
            {t("freight.trailer.add")}
          </Button>
        )}
      </header>
      {hasFailedToLoad(trailers) && (
        <LoadFailure inline message={t("freight.trailer.loadFailed")} onRetry={trailers.refetch} />
      )}
      {(trailers.data?.length ?? 0) > 0 && (
        <DataTable
          ariaLabel={t("freight.trailer.title")}
          appearance="administration"
          size="compact"
          data={trailers.data ?? []}
          columns={columns}
          getRowId={idOf}
        />
      )}
      <EditorDialog open={isOpen} onClose={() => setOpen(false)}>
        <DialogTitle>
          {edited ? t("freight.trailer.editTitle", { trailer: edited.label }) : t("freight.trailer.add")}
        </DialogTitle>
        <TrailerForm
          organizationId={organizationId}
          trailer={trailers.data?.find(({ id }) => id === edited?.id) ?? edited}
          onClose={() => setOpen(false)}
        />
      </EditorDialog>
    </section>
  );
}

/**
 * Brings a stored trailer into the shape the form produces. The plate is formatted as on
 * submitting, so a mere difference in spelling doesn't look like a change.
 */
const valuesOf = ({ label, licensePlate, licensePlateCountry }: FleetTrailer) => ({
  label,
  licensePlate: formatLicensePlate(licensePlate, licensePlateCountry),
});

type TrailerFormProps = { organizationId: string | null; trailer: FleetTrailer | null; onClose: () => void };

/**
 * `trailer` is the entry in the current list, or the one that was clicked if the list no longer
 * has it. It can change while the form is open, whereas the typed fields take it only as their
 * starting value.
 */
function TrailerForm({ organizationId, trailer, onClose }: TrailerFormProps) {
  const t = useTranslations("fleetManagement.vehicles");
  // State keeps the trailer of the first render, even when a newer one arrives through the props.
  const [found] = useState(trailer);
  const [label, setLabel] = useState(trailer?.label ?? "");
  const country = trailer?.licensePlateCountry ?? "";
  const [plate, setPlate] = useState(formatLicensePlate(trailer?.licensePlate ?? "", country));
  const [isChecked, setChecked] = useState(false);
  const save = useSaveTrailer();
  useUnsavedChanges(useIsChanged({ label, plate }), save.isPending);
  // The plate is optional, so an empty one or one of spaces passes without being parsed.
  const isPlate = plate.trim() === "" || parseGermanLicensePlate(plate, country).isValid;

  function submit(event: FormEvent) {
    event.preventDefault();
    // Errors stay hidden until the first attempt to save; after that they come and go as the user
    // types.
    setChecked(true);
    if (!organizationId || !label.trim() || !isPlate) return;
    const typed = { label: label.trim(), licensePlate: formatLicensePlate(plate, country) };
    // Compares three states: what the form began with, what was typed and what is stored now. If
    // someone else renamed the trailer while the user changed only the plate, the typed label
    // still equals the one in `found`, which shows that the user left it alone. A new trailer has
    // nothing to compare with and takes the typed values.
    const values = found && trailer ? laidOver(valuesOf(found), typed, valuesOf(trailer)) : typed;
    // The current trailer supplies id and version, and the form's values go over it. For a new
    // trailer `trailer` is null and spreads to nothing, so neither is sent. The dialog closes only
    // on success; after a failure the form stays open with its message.
    save.mutate({ organizationId, trailer: { ...trailer, organizationId, ...values } }, { onSuccess: onClose });
  }

  return (
    <form onSubmit={submit} noValidate className="flex flex-col gap-4">
      <Input
        size="sm"
        label={t("freight.trailer.label")}
        placeholder={t("freight.trailer.labelPlaceholder")}
        value={label}
        maxLength={80}
        errorText={isChecked && !label.trim() ? t("freight.trailer.labelRequired") : undefined}
        onChange={({ target }) => setLabel(target.value)}
      />
      <Input
        size="sm"
        label={t("freight.trailer.plate")}
        labelHint={t("form.optional")}
        placeholder={t("form.platePlaceholder")}
        value={plate}
        maxLength={20}
        errorText={isChecked && !isPlate ? t("form.errors.plateInvalid") : undefined}
        onChange={({ target }) => setPlate(target.value.toUpperCase())}
      />
      {save.isError && (
        <p role="alert" className="text-destructive text-sm">
          {t("freight.trailer.failed")}
        </p>
      )}
      <DialogFooter>
        <DialogClose disabled={save.isPending} render={<Button variant="secondary" size="sm" className="px-4" />}>
          {t("form.cancel")}
        </DialogClose>
        <Button type="submit" size="sm" disabled={save.isPending} className="px-4">
          {save.isPending && <Spinner className="size-4" />}
          {t("freight.trailer.save")}
        </Button>
      </DialogFooter>
    </form>
  );
}
