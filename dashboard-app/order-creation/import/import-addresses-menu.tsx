/*
 * Shows a menu for filling the route from a file: download a template, pick a CSV or, where the
 * parent allows it, a PDF. The menu items only click hidden file inputs; the parent's handlers
 * receive the change events and do the reading.
 */
import { FileDown, FileSpreadsheet, FileText, FileUp } from "lucide-react";
import { type ChangeEvent, useRef } from "react";
import { CSV_FILE_ACCEPT } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { PDF_ACCEPT } from "./pdf-order-intake";

type ImportAddressesMenuProps = {
  /**
   * Browsers fire no change event when the same file is picked again while the input still holds
   * it, so clearing the input's value is up to the handler.
   */
  onCsvImport: (event: ChangeEvent<HTMLInputElement>) => void;
  /** Only fleets have orders read from a PDF. */
  onPdfImport?: ((event: ChangeEvent<HTMLInputElement>) => void) | undefined;
  onDownloadTemplate: () => void;
  /**
   * Locks the PDF item and changes its text; the CSV item stays usable.
   */
  pdfImporting?: boolean;
};

/** Takes the route from a file instead of typing it. */
export function ImportAddressesMenu({
  onCsvImport,
  onPdfImport,
  onDownloadTemplate,
  pdfImporting = false,
}: ImportAddressesMenuProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const csv = useRef<HTMLInputElement>(null);
  // Stays null without onPdfImport, but then the item that would click it is absent too.
  const pdf = useRef<HTMLInputElement>(null);
  // The inputs are siblings of the menu, so they stay mounted whether it is open or closed.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger className={cn(buttonVariants({ variant: "ghost" }), "h-9 gap-1.5 px-2 text-sm")}>
          <FileUp aria-hidden="true" />
          <span className="hidden sm:inline">{t("importAddresses")}</span>
          <span className="sm:hidden">{t("importAddressesShort")}</span>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start" className="w-72">
          <DropdownMenuItem onClick={onDownloadTemplate}>
            <FileDown aria-hidden="true" />
            {t("downloadCsvTemplate")}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => csv.current?.click()}>
            <FileSpreadsheet aria-hidden="true" />
            {t("importCsv")}
          </DropdownMenuItem>
          {onPdfImport && (
            <DropdownMenuItem disabled={pdfImporting} onClick={() => pdf.current?.click()}>
              <FileText aria-hidden="true" />
              {t(pdfImporting ? "importPdfProcessing" : "importPdf")}
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <input ref={csv} type="file" hidden accept={CSV_FILE_ACCEPT} onChange={onCsvImport} />
      {onPdfImport && <input ref={pdf} type="file" hidden accept={PDF_ACCEPT} onChange={onPdfImport} />}
    </>
  );
}
