import { Spinner } from "#ui/foundation";
import { bilingual } from "./bilingual";
import { resolveShellLocale } from "./shell-locale";

/** While a page takes its time. */
export function PendingScreen() {
  return (
    <div
      role="status"
      aria-label={bilingual({ en: "Loading…", de: "Wird geladen…" }, resolveShellLocale())}
      className="flex min-h-60 items-center justify-center p-8"
    >
      <Spinner />
    </div>
  );
}
