import { useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { useUnsavedChanges } from "#ui/overlays";
import { useChange } from "../changes";
import { createDelivery } from "../changes/deliver";
import { refusalText } from "../network/refusal-text";
import { hasChanges, laidOver, type RecordEdit, type RecordStore, saveEdit } from "./record-edit";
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
  const { record: seen, valuesOf, together, keptAs, hasVersion = true } = options;
  const t = useTranslations("recordForm");
  const isEdited = (edited: HeldEdit<Found, Values> | null) =>
    edited !== null && hasChanges(valuesOf(edited.record), edited.values);
  const [held, setHeld] = useKeptChanges<HeldEdit<Found, Values> | null>(keptAs, null, isEdited);
  const edit = editNow();
  const isTyped = isEdited(edit);

  function editNow(): HeldEdit<Found, Values> {
    const now = { seen, record: seen, values: valuesOf(seen) };
    if (held?.seen === seen) return held;
    if (!held || !isEdited(held)) return now;
    // Without a version to keep to, the form shows what a colleague has saved as soon as the page knows it.
    return hasVersion ? held : { ...now, values: laidOver(valuesOf(held.record), held.values, now.values, together) };
  }

  // Several changes may come in one event, and others while a save is on its way.
  const latest = useRef({ seen, edit });
  latest.current = { seen, edit };
  function hold({ record, values }: RecordEdit<Found, Values>): void {
    latest.current.edit = { seen: latest.current.seen, record, values };
    setHeld(latest.current.edit);
  }

  const [deliver] = useState(() => createDelivery());
  const save = useChange({
    send: async () => {
      const sent = latest.current.edit;
      const { refusal, record, values } = await saveEdit(sent, options, deliver);
      hold({ record, values: laidOver(sent.values, latest.current.edit.values, values, together) });
      if (refusal) throw refusal;
      return record;
    },
    // `saveEdit` has asked the record already.
    ifUnanswered: "again",
  });
  useUnsavedChanges(isTyped && !keptAs, save.isPending);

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
