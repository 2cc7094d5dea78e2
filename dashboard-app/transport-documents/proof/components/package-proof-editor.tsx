/*
 * Shows the package proofs recorded for a stop and, when a change callback is given, lets the user
 * remove one or type in the next. The list belongs to the caller: adding and removing both hand a
 * whole new array to `onChange`, and the screen follows once that array comes back as `evidence`.
 * Only the unfinished entry and the last refusal live in state here. Whether an entry may join the
 * list is decided by `addPackageProofEntry`, and its refusal appears below the form.
 */
import { type KeyboardEvent, useId, useState } from "react";
import {
  PackageProofCaptureMethod,
  type PackageProofEntry,
  PackageProofExceptionCode,
} from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Input } from "#ui/foundation";
import {
  addPackageProofEntry,
  MAX_PACKAGE_NOTE_LENGTH,
  PACKAGE_PROOF_EXCEPTION_CODES,
  type PackageProofAddResult,
  packageProofStateKey,
} from "../rules/package-proof";

const { UNSPECIFIED } = PackageProofExceptionCode;
const { MANUAL, EXCEPTION } = PackageProofCaptureMethod;

type PackageProofEditorProps = {
  /**
   * Barcodes have to be unique in here: rows are keyed and removed by barcode value, so removing
   * one of two equal ones would take both.
   */
  evidence: readonly PackageProofEntry[];
  /**
   * With 4 expected and 3 recorded the counter reads "3 / 4". At the default of 0 it reads just
   * "3", and the form offers no exceptions.
   */
  expectedCount?: number;
  /** Without it the packages can only be read. */
  onChange?: ((evidence: PackageProofEntry[]) => void) | undefined;
};

/** The packages of a stop: what was recorded, and a field for the next one. */
export function PackageProofEditor({ evidence, expectedCount = 0, onChange }: PackageProofEditorProps) {
  const t = useTranslations("packageProof");
  return (
    <section aria-label={t("title")} className="flex flex-col gap-3 text-sm">
      <div className="flex justify-between gap-3">
        <h4 className="font-medium">{t("title")}</h4>
        <p aria-live="polite" className="text-trovela-grey tabular-nums">
          {`${t("resolved")}: ${evidence.length}${expectedCount > 0 ? ` / ${expectedCount}` : ""}`}
        </p>
      </div>
      {evidence.length > 0 && (
        <ul className="rounded-lg border [&>*+*]:border-t">
          {evidence.map((entry) => (
            <li key={entry.barcodeValue} className="flex items-center gap-3 px-3 py-2">
              <span className="min-w-0 flex-1">
                <span className="block break-all font-medium">{entry.barcodeValue}</span>
                <span className="block break-words text-trovela-grey text-xs">
                  {joinFacts([t(packageProofStateKey(entry)), entry.note])}
                </span>
              </span>
              {onChange && (
                <Button
                  variant="ghost"
                  size="chat"
                  aria-label={`${t("remove")}: ${entry.barcodeValue}`}
                  onClick={() => onChange(evidence.filter(({ barcodeValue }) => barcodeValue !== entry.barcodeValue))}
                >
                  {t("remove")}
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
      {onChange && <PackageForm evidence={evidence} canReport={expectedCount > 0} onChange={onChange} />}
    </section>
  );
}

type PackageFormProps = {
  evidence: readonly PackageProofEntry[];
  /**
   * Decides whether the exception select is rendered. A form that starts without it stays on
   * UNSPECIFIED and records packages by hand only.
   */
  canReport: boolean;
  onChange: (evidence: PackageProofEntry[]) => void;
};

function PackageForm({ evidence, canReport, onChange }: PackageFormProps) {
  const t = useTranslations("packageProof");
  const id = useId();
  const [barcodeValue, setBarcode] = useState("");
  const [exceptionCode, setException] = useState(UNSPECIFIED);
  const [note, setNote] = useState("");
  // "added" is excluded because the value doubles as the translation key of the error message. It
  // stays visible until an entry goes through, not just until the next keystroke.
  const [problem, setProblem] = useState<Exclude<PackageProofAddResult, "added">>();
  // UNSPECIFIED is the select's option for a manual entry, so this one code decides the capture
  // method, the note field and what counts as complete.
  const isException = exceptionCode !== UNSPECIFIED;
  // Blanks count as empty: a manual entry needs a barcode, an exception needs a note as well.
  const isIncomplete = !barcodeValue.trim() || (isException && !note.trim());

  const add = () => {
    // Enter in a field calls this directly and bypasses the disabled button, so the check is
    // needed here too.
    if (isIncomplete) return;
    const captureMethod = isException ? EXCEPTION : MANUAL;
    // A note typed for an exception stays in state after switching back to manual; it is dropped
    // here so that it is not recorded unseen.
    const entry = { barcodeValue, captureMethod, exceptionCode, note: isException ? note : "" };
    const { entries, result } = addPackageProofEntry(evidence, entry);
    if (result !== "added") {
      // The fields keep their content, so the user can correct the entry instead of typing it
      // again.
      setProblem(result);
      return;
    }
    onChange(entries);
    // Runs only after a successful add. Going back to UNSPECIFIED also hides the note field.
    setBarcode("");
    setNote("");
    setException(UNSPECIFIED);
    setProblem(undefined);
  };
  const onEnter = (event: KeyboardEvent) => {
    if (event.key !== "Enter") return;
    // Keeps Enter from submitting a form that encloses these fields.
    event.preventDefault();
    add();
  };

  return (
    <div className="flex flex-col gap-2">
      <Input
        aria-label={t("manualEntry")}
        placeholder={t("manualEntry")}
        size="sm"
        autoCapitalize="off"
        autoCorrect="off"
        autoComplete="off"
        spellCheck={false}
        value={barcodeValue}
        onChange={({ target }) => setBarcode(target.value)}
        onKeyDown={onEnter}
      />
      {canReport && (
        <label htmlFor={id} className="flex items-center gap-3">
          <span className="text-trovela-grey">{t("exception")}</span>
          <select
            id={id}
            value={exceptionCode}
            onChange={({ target }) => setException(Number(target.value))}
            className="h-10 min-w-0 flex-1 rounded-lg border border-trovela-creme bg-white px-2 outline-none focus-visible:border-trovela-navy"
          >
            <option value={UNSPECIFIED}>{t("manual")}</option>
            {PACKAGE_PROOF_EXCEPTION_CODES.map((code) => (
              <option key={code} value={code}>
                {t(packageProofStateKey({ captureMethod: EXCEPTION, exceptionCode: code }))}
              </option>
            ))}
          </select>
        </label>
      )}
      {isException && (
        <Input
          label={t("reason")}
          size="sm"
          maxLength={MAX_PACKAGE_NOTE_LENGTH}
          value={note}
          onChange={({ target }) => setNote(target.value)}
          onKeyDown={onEnter}
        />
      )}
      <Button variant="outline" size="chat" className="self-start" disabled={isIncomplete} onClick={add}>
        {t("add")}
      </Button>
      {problem && (
        <p role="alert" className="text-destructive">
          {t(problem)}
        </p>
      )}
    </div>
  );
}
