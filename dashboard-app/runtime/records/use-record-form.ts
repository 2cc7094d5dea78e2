import { useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import { useTranslations } from "#ui/environment";
import { refusalText } from "../network/refusal-text";
import { changedFields, hasChanges, type RecordEdit, type RecordStore, saveEdit } from "./record-edit";
import { isVersionConflict } from "./save-failure";
import { useKeptChanges } from "./use-kept-changes";

type RecordFormOptions<Found, Values> = RecordStore<Found, Values> & {
  /** As the page knows it now. Another record needs a form with a React key of its own. */
  record: Found;
  /** Under this name, changes outlive their screen. */
  keptAs?: string | undefined;
};

/** `seen` is what the page knew when the edit began or was saved. */
type HeldEdit<Found, Values> = RecordEdit<Found, Values> & { seen: Found };

/**
 * A form for a record that others change too. It follows the record until somebody types. From then on it keeps the state that
 * he saw, and saves what he has changed, on that state's version.
 */
export function useRecordForm<Found, Values extends object>(options: RecordFormOptions<Found, Values>) {
  const { record: seen, valuesOf, together, keptAs } = options;
  const t = useTranslations("recordForm");
  const [held, setHeld] = useKeptChanges<HeldEdit<Found, Values> | null>(keptAs, null);
  const isTyped = held !== null && hasChanges(valuesOf(held.record), held.values);
  const edit = held && (isTyped || held.seen === seen) ? held : { seen, record: seen, values: valuesOf(seen) };

  // Several changes may come in one event, and others while a save is on its way.
  const latest = useRef({ seen, edit });
  latest.current = { seen, edit };
  function hold({ record, values }: RecordEdit<Found, Values>): void {
    latest.current.edit = { seen: latest.current.seen, record, values };
    setHeld(latest.current.edit);
  }

  const save = useMutation({
    mutationFn: async () => {
      const sent = latest.current.edit;
      const { refusal, record, values } = await saveEdit(sent, options);
      hold({ record, values: { ...values, ...changedFields(sent.values, latest.current.edit.values, together) } });
      if (refusal) throw refusal;
      return record;
    },
    meta: { silent: true },
  });

  return {
    /** The record that the values stand on. */
    record: edit.record,
    values: edit.values,
    isChanged: isTyped,
    change(changes: Partial<Values>) {
      const { record, values } = latest.current.edit;
      hold({ record, values: { ...values, ...changes } });
    },
    /** Gives up what was typed. */
    reset() {
      save.reset();
      setHeld(null);
    },
    save,
    /** Why the last save failed: somebody else was quicker, or in the platform's words, or in the form's own. */
    problem(ownWords: string): string | undefined {
      if (!save.error) return undefined;
      if (isVersionConflict(save.error)) return t("changedMeanwhile");
      return refusalText(save.error) ?? ownWords;
    },
  };
}
