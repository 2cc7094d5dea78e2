/*
 * Turns a chosen or dropped file into order data. A CSV is parsed into stops, which go into the
 * form at once and again when their places have been looked up. A PDF goes to the intake service
 * instead, and the user is then led to the new order or to the conversation that needs review. The
 * file inputs of the menu and the drop target share the same two import functions, and without a
 * fleet only CSV is accepted.
 */
import { type ChangeEvent, useRef } from "react";
import { CSV_FILE_ACCEPT, CsvImportError, readCsvFile, useDashboardRouter } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { saveFile } from "#app/transport-documents";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { locateStops } from "../data/locate-stops";
import type { OrderStop } from "../rules/order-stop";
import { withPlace } from "../rules/stop-place";
import { PDF_ACCEPT, submitPdfOrderIntake } from "./pdf-order-intake";
import { addressTemplate, MAX_IMPORTED_STOPS, parseStopsCsv, StopsCsvError } from "./stops-csv";
import { isAcceptedFile, useFileDropTarget } from "./use-file-drop-target";

const MAX_CSV_BYTES = 1_048_576;

type RouteImport = {
  stops: OrderStop[];
  /**
   * Called twice for one CSV: first with the addresses as read, then with the places found for
   * them.
   */
  setStops: (stops: OrderStop[]) => void;
  /** The fleet for which orders are read from PDFs. */
  fleetId: string | undefined;
  /** Closes the form, where it stands beside another page. */
  onClose: (() => void) | undefined;
};

/** Ways into the order form that need no typing: a list of addresses, and for fleets a transport order as PDF. */
export function useRouteImport({ stops, setStops, fleetId, onClose }: RouteImport) {
  const t = useTranslations("dashboardPlaceOrder");
  const language = useLocale();
  const router = useDashboardRouter();
  // importCsv waits for the lookup while the form may render again. Its own `stops` would be those
  // from before the wait, whereas the ref holds the current ones.
  const latest = useRef(stops);
  latest.current = stops;

  function csvProblem(error: unknown): string {
    if (error instanceof CsvImportError && error.code === "file-too-large") return t("toastCsvTooLarge");
    if (error instanceof CsvImportError && error.code === "too-many-rows") {
      return t("toastCsvTooManyStops", { count: MAX_IMPORTED_STOPS });
    }
    const isShort = error instanceof StopsCsvError && error.code === "too-few-stops";
    return t(isShort ? "toastCsvTwoRows" : "toastCsvInvalid");
  }

  async function importCsv(file: File): Promise<void> {
    try {
      const imported = parseStopsCsv(await readCsvFile(file, MAX_CSV_BYTES));
      setStops(imported);
      const places = await locateStops(imported, language);
      // Ids alone don't tell whether a stop is still the imported one, because the first and last
      // are called "pickup" and "dropoff" in every import. If the pickup was read as "Ring 1" and
      // now says "Ring 2", the place found for "Ring 1" is not applied.
      const written = new Map(imported.map(({ id, address }) => [id, address]));
      setStops(
        latest.current.map((stop) => {
          const place = places.get(stop.id);
          // Whoever has typed another address meanwhile knows better.
          return place && stop.address === written.get(stop.id) ? withPlace(stop, place) : stop;
        }),
      );
    } catch (error) {
      toast.error(csvProblem(error));
    }
  }

  const pdf = useChange({
    send: ({ organizationId, file }: { organizationId: string; file: File }) =>
      submitPdfOrderIntake(organizationId, file),
    // The same file is the same upload.
    ifUnanswered: "again",
    onSuccess: ({ kind }) => {
      toast.success(t(kind === "created" ? "importPdfCreated" : "importPdfNeedsReview"));
    },
    onError: () => toast.error(t("importPdfFailed")),
  });
  function importPdf(file: File): void {
    // While one PDF is under way, another is ignored without a message.
    if (pdf.isPending || !fleetId) return;
    pdf.mutate(
      { organizationId: fleetId, file },
      {
        onSuccess(result) {
          onClose?.();
          void router.push(
            result.kind === "created"
              ? `/fleet/orders?orderId=${encodeURIComponent(result.orderId)}`
              : `/fleet/inbox?conversationId=${encodeURIComponent(result.conversationId)}`,
          );
        },
      },
    );
  }

  /** Chosen twice, the same file is read twice. */
  const fromChooser = (read: (file: File) => unknown) => (event: ChangeEvent<HTMLInputElement>) => {
    const [file] = event.target.files ?? [];
    // The file is taken out first, because emptying the value also empties the input's list of
    // files. Without the reset, browsers report no change when the same file is picked again.
    event.target.value = "";
    if (file) read(file);
  };
  const dropTarget = useFileDropTarget({
    accept: fleetId ? `${CSV_FILE_ACCEPT},${PDF_ACCEPT}` : CSV_FILE_ACCEPT,
    // Whatever is not a PDF must be a CSV here, since the drop target has already refused
    // everything outside `accept`.
    onFile: (file) => void (isAcceptedFile(file, PDF_ACCEPT) ? importPdf(file) : importCsv(file)),
    onRefused: () => toast.error(t("toastCsvInvalid")),
  });

  return {
    dropTarget,
    menu: {
      onCsvImport: fromChooser(importCsv),
      onPdfImport: fleetId ? fromChooser(importPdf) : undefined,
      onDownloadTemplate: () => saveFile(addressTemplate(), "address_template.csv"),
      pdfImporting: pdf.isPending,
    },
  };
}
