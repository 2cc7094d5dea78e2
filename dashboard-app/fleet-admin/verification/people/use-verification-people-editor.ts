/*
 * Holds the list of people for one organization and takes it through loading, editing and saving.
 * A load fills the record, and also persons and baseline when editing may begin; edits replace
 * persons, and comparing with baseline tells whether anything changed. A save sends a cleaned copy
 * with the record's case version, closes the list and loads again. Since answers can arrive late,
 * a shared request number decides whether a result may still be applied.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { shows, useChange } from "#app/runtime/changes";
import type { RegisteredPerson } from "#sdk/gen/payments/v1/identity_verification_pb";
import {
  loadVerificationPeople,
  type PeopleClient,
  type PeopleError,
  type PeopleSaving,
  peopleSaveError,
  saveVerificationPeople,
  type VerificationPeopleRecord,
} from "./people-client";
import {
  type PeopleIssue,
  type PeopleRules,
  validateVerificationPeople,
  withoutHiddenBeginnings,
} from "./validate-people";
import { type LegalStructure, peopleForStructure, type VerificationPerson } from "./verification-people";

type PeopleEditorInput = PeopleRules & {
  client: PeopleClient;
  organizationId: string;
  onSaved: () => void;
  /** The first list, made from whom the register names. */
  seed: (registry: readonly RegisteredPerson[]) => VerificationPerson[];
  structure: LegalStructure;
  /** Begins with the private details, and so with editing. */
  revealOnLoad?: boolean;
  enabled?: boolean;
};

type EditorState = {
  organizationId: string;
  record: VerificationPeopleRecord | null;
  /** The list that is being changed; null while people are only shown. */
  persons: VerificationPerson[] | null;
  baseline: VerificationPerson[] | null;
  busy: boolean;
  error: PeopleError | null;
  declared: boolean;
};

const emptyState = (organizationId: string): EditorState => ({
  organizationId,
  record: null,
  persons: null,
  baseline: null,
  busy: false,
  error: null,
  declared: false,
});

/**
 * Compares by JSON text, so the order of keys and of people counts.
 */
const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Loads the people behind a company and saves changes to them. */
export function useVerificationPeopleEditor(input: PeopleEditorInput) {
  const { client, organizationId, structure, revealOnLoad = false, enabled = true } = input;
  const [state, setState] = useState(() => emptyState(organizationId));
  // State left from another organization is treated as empty during the very render that switches,
  // so its people are not shown under the new one.
  const held = state.organizationId === organizationId ? state : emptyState(organizationId);
  const latest = useRef({ input, held });
  // Runs after each render so that async callbacks read current values without depending on them.
  // With input among the dependencies, an inline seed function would start a new load on each
  // render.
  useEffect(() => {
    latest.current = { input, held };
  });
  /** Only the newest request may change anything. */
  const request = useRef(0);
  const controller = useRef<AbortController | null>(null);
  // A ref blocks a second save at once, whereas busy is seen only after the next render.
  const isSaving = useRef(false);

  // Merges a patch into the newest state. A call bound to a former organization would replace the
  // state of the current one, so async code compares request numbers before calling it.
  const change = useCallback(
    (changed: (current: EditorState) => Partial<EditorState>) =>
      setState((before) => {
        const current = before.organizationId === organizationId ? before : emptyState(organizationId);
        return { ...current, ...changed(current) };
      }),
    [organizationId],
  );

  const firstList = useCallback((record: VerificationPeopleRecord) => {
    const { seed } = latest.current.input;
    const persons = record.persons.length > 0 ? record.persons : seed(record.registryPersons);
    return peopleForStructure(persons, latest.current.input.structure);
  }, []);

  // Starts over: the running load is aborted and an open list is closed, so unsaved edits are
  // lost. A failure keeps the previous record and sets loadFailed.
  const load = useCallback(
    async (includePrivateDetails: boolean) => {
      controller.current?.abort();
      const running = new AbortController();
      controller.current = running;
      request.current += 1;
      const number = request.current;
      change(() => ({ busy: true, error: null, persons: null }));
      try {
        const record = await loadVerificationPeople(client, organizationId, includePrivateDetails, running.signal);
        if (number !== request.current) return;
        // Editing must not start on people whose private details are missing. Without those
        // details only an empty list is complete: two saved people are merely shown, while none at
        // all opens the seeded list at once.
        const isComplete = includePrivateDetails ? record.privateDetailsIncluded : record.persons.length === 0;
        const persons = record.editable && isComplete ? firstList(record) : null;
        change(() => ({ record, persons, baseline: persons, declared: false, busy: false }));
      } catch {
        if (number === request.current) change(() => ({ error: "loadFailed", busy: false }));
      }
    },
    [client, organizationId, change, firstList],
  );

  // A change of the legal form can change who belongs on the list.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!enabled || !organizationId) return;
    // Clearing the record makes the step show as pending again; a plain reload through load keeps
    // the old record meanwhile.
    change(() => ({ record: null }));
    load(revealOnLoad);
    return () => {
      // Aborting may come too late for an answer already received, so the number moves on as well.
      request.current += 1;
      controller.current?.abort();
    };
  }, [enabled, organizationId, revealOnLoad, structure, load, change]);

  /** Takes over what the register has learned since, as long as nobody has changed the first list. */
  const refreshSeed = useCallback(async () => {
    const number = request.current;
    const record = await loadVerificationPeople(client, organizationId, false).catch(() => null);
    // Read after the wait, so edits made during the request are noticed.
    const current = latest.current.held;
    // A failed refresh is silently ignored, as is one overtaken by a newer load or a list that has
    // been saved.
    if (!record || number !== request.current || !current.record || current.record.persons.length > 0) return;
    const hasChanged = !isSame(record.registryPersons, current.record.registryPersons);
    const isUntouched = current.persons !== null && isSame(current.persons, current.baseline);
    const isNew = record.editable && record.persons.length === 0;
    // Typed changes win: with one letter altered the list differs from its baseline and is kept,
    // and only the record is replaced.
    const persons = hasChanged && isUntouched && isNew ? firstList(record) : null;
    change(() => ({ record, ...(persons && { persons, baseline: persons, declared: false }) }));
  }, [client, organizationId, change, firstList]);

  // A sole owner gets no declaration checkbox, so it counts as given.
  const declared = held.declared || structure === "sole_owner";
  // Validation and saving use this cleaned copy, while the returned persons keep what was typed.
  const persons = held.persons?.map((person) => withoutHiddenBeginnings(person, input)) ?? null;
  const issues: PeopleIssue[] = persons
    ? [...validateVerificationPeople(persons, input), ...(declared ? [] : [{ kind: "declaration" as const }])]
    : [];

  const { mutateAsync: store } = useChange({
    send: (saving: PeopleSaving) => saveVerificationPeople(client, saving),
    // Checks whether a save without an answer took effect. The version must have moved and the
    // stored people must match those sent, because a moved version alone could come from somebody
    // else's change. Private details are loaded since the sent list contains them.
    async ifUnanswered(sent) {
      const now = await loadVerificationPeople(client, sent.organizationId, true);
      return (now.caseVersion !== sent.expectedCaseVersion && shows(now.persons, sent.persons)) || undefined;
    },
  });

  async function save(): Promise<boolean> {
    const { record, busy } = held;
    if (busy || isSaving.current || !record?.editable || !persons || !declared || issues.length > 0) return false;
    isSaving.current = true;
    const number = request.current;
    change(() => ({ busy: true, error: null }));
    try {
      await store({ organizationId, expectedCaseVersion: record.caseVersion, persons, declared });
      // After a switch of organization the save still counts as true, but neither onSaved nor the
      // reload runs.
      if (number === request.current) {
        change(() => ({ persons: null, baseline: null }));
        latest.current.input.onSaved();
        // load handles its own failure, so a failed reload does not turn a completed save into a
        // failed one.
        await load(false);
      }
      return true;
    } catch (error) {
      // The list stays open with its edits, so the save can be tried again.
      if (number === request.current) change(() => ({ error: peopleSaveError(error), busy: false }));
      return false;
    } finally {
      isSaving.current = false;
    }
  }

  type Change = VerificationPerson[] | ((persons: VerificationPerson[]) => VerificationPerson[]);
  return {
    record: held.record,
    persons: held.persons,
    // The function form works on the newest list, so several changes in one render add up.
    setPersons: (next: Change) =>
      change(({ persons }) => ({ persons: typeof next === "function" ? next(persons ?? []) : next })),
    baseline: held.baseline,
    busy: held.busy,
    error: held.error,
    load,
    refreshSeed,
    save,
    declared,
    setDeclared: (isDeclared: boolean) => change(() => ({ declared: isDeclared })),
    issues,
    dirty: held.persons !== null && !isSame(held.persons, held.baseline),
  };
}
