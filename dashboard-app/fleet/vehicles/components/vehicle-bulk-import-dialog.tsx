/*
 * Imports vehicles from a CSV file and reports the outcome row by row. The file is read, parsed
 * and checked here first; only when no problem is found do the rows go to the import, and both
 * outcomes come back in the same shape, so one list shows them. The template offered for download
 * is built from the same columns and ids that the parser is given when a file is read. Choosing a
 * file clears the results of the last run, and a run that added vehicles clears the file.
 */
import { CircleCheck, Download } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { CSV_FILE_ACCEPT, CsvImportError, parseCsv, readCsvFile, toCsv, WordedError } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { refusalText } from "#app/runtime/network";
import { readAnew, useUnsavedChanges } from "#app/runtime/records";
import { saveFile } from "#app/transport-documents";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { FileDropZone } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { listCatalogModels } from "../data/fleet-vehicle-client";
import { useVehicleChange } from "../data/use-fleet-vehicles";
import { useVehicleImport } from "../data/use-vehicle-import";
import {
  parseVehicleImportCsv,
  VEHICLE_IMPORT_COLUMNS,
  VEHICLE_IMPORT_REQUIRED_COLUMNS,
  type VehicleImportResult,
  validateVehicleImportRows,
} from "../rules/vehicle-import";

/**
 * 1024 × 1024 bytes, one mebibyte. It is checked when a file is chosen and handed to the reader
 * again.
 */
const MAX_BYTES = 1_048_576;
/**
 * Given to the parser as its limit, and named in the message when a file goes beyond it.
 */
const MAX_ROWS = 500;

export type VehicleImportCount = { successCount: number; failureCount: number };

type VehicleBulkImportDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  organizationId: string | null;
  /** The types that the fleet may add; all of them when left out. */
  allowedVehicleTypeIds?: readonly string[] | undefined;
  /**
   * Called after each run that ends with results, also when the checks here stopped it;
   * successCount is then 0.
   */
  onCompleted: (count: VehicleImportCount) => void;
};

/** Adds many vehicles from one file. Either every row can be sent, or none is. */
export function VehicleBulkImportDialog({ open, onOpenChange, ...props }: VehicleBulkImportDialogProps) {
  const t = useTranslations("fleetManagement.vehicles.bulk");
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-lg">
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
          <DialogDescription>{t("description")}</DialogDescription>
        </DialogHeader>
        <ImportForm {...props} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

type ImportFormProps = Omit<VehicleBulkImportDialogProps, "open" | "onOpenChange"> & { onClose: () => void };

function ImportForm({ organizationId, allowedVehicleTypeIds, onCompleted, onClose }: ImportFormProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const types = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  const [file, setFile] = useState<File | null>(null);
  const [problem, setProblem] = useState("");
  const [results, setResults] = useState<VehicleImportResult[]>([]);

  // Turns the chosen file into rows or throws, so whoever calls it never gets an empty list. The
  // checks that need no reading come first.
  async function readRows(fleetId: string) {
    if (!file) throw new WordedError(t("bulk.empty"));
    if (!fleetId) throw new WordedError("Organization required");
    const { header, rows: cells } = parseCsv(await readCsvFile(file, MAX_BYTES), MAX_ROWS);
    // The template's rows go along, so the parser can compare the file with what was handed out
    // for filling in.
    const rows = parseVehicleImportCsv(fleetId, header, cells, await templateRows());
    if (rows.length === 0) throw new WordedError("No valid rows found");
    return rows;
  }

  const importRows = useVehicleImport().mutateAsync;
  async function send({ organizationId: fleetId }: { organizationId: string }) {
    const rows = await readRows(fleetId);
    // By id, so that each row's type can be looked up without searching the list.
    const typesById = new Map(types.data?.map((type) => [type.id, type]));
    const problems = validateVehicleImportRows(rows, typesById, allowedVehicleTypeIds);
    if (problems.length > 0) {
      // Problems found here are dressed as results of an import, numbered from one: the first
      // becomes "preflight-1". The number counts problems and is not the row in the file.
      const failed = problems.map((errorMessage, index) => ({
        reference: `preflight-${index + 1}`,
        success: false,
        errorMessage,
      }));
      // Returned, not thrown, so that the problems reach the result list through onSuccess instead
      // of the single line of text under the drop zone.
      return { results: failed, successCount: 0, failureCount: problems.length };
    }
    return importRows({ organizationId: fleetId, rows });
  }

  // What has arrived after all, the import itself finds out.
  const run = useVehicleChange({ send, ifUnanswered: "again" });

  // A file is soon chosen again.
  useUnsavedChanges(false, run.isPending);

  // A file that is too large is not kept, which leaves the submit button disabled. One of exactly
  // 1,048,576 bytes still passes.
  function choose(chosen: File) {
    const isTooLarge = chosen.size > MAX_BYTES;
    setResults([]);
    setFile(isTooLarge ? null : chosen);
    setProblem(isTooLarge ? t("bulk.tooLarge") : "");
  }

  // Gives the two limits their own words, then takes the text that the refusal itself carries, and
  // falls back to a general one when it has none.
  function messageOf(error: Error): string {
    if (error instanceof CsvImportError && error.code === "file-too-large") return t("bulk.tooLarge");
    if (error instanceof CsvImportError && error.code === "too-many-rows") {
      return t("bulk.tooManyRows", { count: MAX_ROWS });
    }
    return refusalText(error) ?? t("bulk.parsingError");
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    setProblem("");
    // Without an organization an empty id goes in, and readRows stops there before the file is
    // opened.
    run.mutate(
      { organizationId: organizationId ?? "" },
      {
        onSuccess: ({ results: lines, successCount, failureCount }) => {
          // An empty errorMessage becomes undefined, because the list below puts in "Unknown
          // error" with ??, which would let an empty text through.
          setResults(
            lines.map(({ reference, success, errorMessage }) => ({
              reference,
              success,
              errorMessage: errorMessage || undefined,
            })),
          );
          // Sent once more, the same vehicles would be there twice.
          if (successCount > 0) setFile(null);
          onCompleted({ successCount, failureCount });
        },
        onError: (error) => setProblem(messageOf(error)),
      },
    );
  }

  /** The ids to fill in: a row for each type that can be added, and for each model. */
  async function templateRows(): Promise<string[][]> {
    // Uses the types already loaded, or reads them now. Without a list of allowed ids the optional
    // call gives undefined, which is not false, so every type stays; with a list, only those in it
    // do.
    const offered = (types.data ?? (await readAnew(types))).filter(
      ({ id }) => allowedVehicleTypeIds?.includes(id) !== false,
    );
    // Types fill vehicleTypeId and models fill brandId and modelId. The name stands under
    // reference in both, to show which id belongs to what.
    const rows: Partial<Record<(typeof VEHICLE_IMPORT_COLUMNS)[number], string>>[] = [
      ...offered.map(({ id, name }) => ({ reference: name, vehicleTypeId: id })),
      ...(await listCatalogModels()).map(({ id, brandId, name }) => ({ reference: name, brandId, modelId: id })),
    ];
    // Lays each row out in the order of the columns, with "" for those it lacks, so every cell
    // stands under its heading.
    return rows.map((row) => VEHICLE_IMPORT_COLUMNS.map((column) => row[column] ?? ""));
  }

  // Run as a change of its own, so the download has its own spinner, while its errors appear in
  // the same place as those of the import.
  const template = useChange({
    send: async () => {
      const cells = [VEHICLE_IMPORT_COLUMNS, ...(await templateRows())];
      saveFile(new Blob([toCsv(cells, ",")], { type: "text/csv" }), "vehicles.csv");
    },
    ifUnanswered: "again",
    onError: (error) => setProblem(messageOf(error)),
  });

  // The summary counts from the listed results, so its two numbers add up to the lines received.
  const failed = results.filter(({ success }) => !success);
  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center justify-between gap-2 text-sm">
        <p className="text-trovela-grey">
          {t("bulk.requiredColumns", { columns: VEHICLE_IMPORT_REQUIRED_COLUMNS.join(", ") })}
        </p>
        <Button
          variant="outline"
          size="chat"
          onClick={() => template.mutate()}
          disabled={types.isLoading || template.isPending}
        >
          {template.isPending ? <Spinner className="size-4" /> : <Download aria-hidden="true" />}
          {t("bulk.downloadTemplate")}
        </Button>
      </div>
      <div className="flex flex-col gap-2">
        <FileDropZone accept={CSV_FILE_ACCEPT} disabled={run.isPending} onFileSelect={choose}>
          {file && <span className="font-medium">{file.name}</span>}
        </FileDropZone>
        {problem && (
          <p role="alert" className="text-destructive text-sm">
            {problem}
          </p>
        )}
      </div>
      {results.length > 0 && (
        <div role="status" className="flex flex-col gap-2 rounded-lg bg-trovela-surface p-3 text-sm">
          <p className="flex items-center gap-2 font-medium">
            {failed.length === 0 && <CircleCheck aria-hidden="true" className="size-4 text-green-text" />}
            {t("bulk.summary", { success: results.length - failed.length, failure: failed.length })}
          </p>
          {failed.length > 0 && (
            <>
              <h3 className="font-semibold text-destructive">{t("bulk.errorsHeading")}</h3>
              <ul className="thin-scrollbar flex max-h-48 flex-col gap-1 overflow-y-auto">
                {failed.map(({ reference, errorMessage }) => (
                  <li key={`${reference} ${errorMessage}`}>
                    {t("bulk.errorRow", { reference, message: errorMessage ?? "Unknown error" })}
                  </li>
                ))}
              </ul>
            </>
          )}
        </div>
      )}
      <DialogFooter>
        <Button variant="secondary" size="sm" disabled={run.isPending} onClick={onClose} className="px-4">
          {t("form.cancel")}
        </Button>
        <Button
          type="submit"
          size="sm"
          disabled={run.isPending || types.isLoading || !file || !organizationId}
          className="px-4"
        >
          {run.isPending && <Spinner className="size-4" />}
          {t("bulk.submit")}
        </Button>
      </DialogFooter>
    </form>
  );
}
