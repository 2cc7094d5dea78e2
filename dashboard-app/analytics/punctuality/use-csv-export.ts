import { useState } from "react";
import { downloadCsv } from "../data/download-csv";

/** Saves a table whose rows are fetched first, all or none. */
export function useCsvExport() {
  const [state, setState] = useState<"idle" | "exporting" | "failed">("idle");

  async function exportCsv(build: () => Promise<string>, fileName: string) {
    setState("exporting");
    try {
      downloadCsv(await build(), fileName);
      setState("idle");
    } catch {
      setState("failed");
    }
  }

  return { state, exportCsv };
}
