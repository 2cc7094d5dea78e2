import type { PDFDocumentLoadingTask } from "pdfjs-dist";

/** Begins to read a PDF. The library comes with the first one. */
export async function readPdf(file: Blob): Promise<PDFDocumentLoadingTask> {
  // Pages may not start workers; the library then takes its worker's code from here.
  Object.assign(globalThis, { pdfjsWorker: await import("pdfjs-dist/build/pdf.worker.mjs") });
  const { getDocument, VerbosityLevel } = await import("pdfjs-dist");
  const data = await file.arrayBuffer();
  return getDocument({ data, useWasm: false, isEvalSupported: false, verbosity: VerbosityLevel.ERRORS });
}
