/*
 * Gathers what the people step needs from the company profile, the session, the identity checks
 * and the list editor, and joins it into one model. The profile comes first: it gives the legal
 * structure and the directors, and the editor stays disabled until it has arrived. The editor then
 * holds the list, while this hook adds which person is open, which issues are shown and which
 * check belongs to whom. A successful save refreshes readiness, the people query and the checks
 * together.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { businessProfileQueryOptions, deriveBusinessProfile, legalFormStructure } from "#app/fleet-admin/company";
import { useSession } from "#app/runtime";
import { legalFormRepresentativeRole } from "#app/verification/legal-forms";
import {
  focusFirstInvalidField,
  readinessPaymentsClient,
  useInvalidateFleetMarketplaceReadiness,
} from "#app/verification/readiness";
import { IdentityVerificationStatus, IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";
import { useTranslations } from "#ui/environment";
import { focusUnread } from "#ui/fields";
import { canActOnCheck } from "../checks/identity-check-state";
import { type IdentityCheckEntry, useFleetPeopleChecks } from "../checks/use-fleet-people-checks";
import { verificationPeopleQueryKey } from "./people-client";
import { useVerificationPeopleEditor } from "./use-verification-people-editor";
import { peopleIssueFieldKeys } from "./validate-people";
import {
  isNamed,
  type LegalStructure,
  seedVerificationPeople,
  takesIdentityCheck,
  type VerificationPerson,
} from "./verification-people";

/** Everything about the people behind the open fleet: the list, its form, and the identity check of each. */
export function usePeopleStepModel(organizationId: string) {
  const t = useTranslations("verificationPeople");
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const { data: session } = useSession();
  const user = { name: session?.user.name ?? "", email: session?.user.email ?? "" };

  const { data: company } = useQuery(businessProfileQueryOptions(readinessPaymentsClient(), organizationId));
  const { legalForm } = deriveBusinessProfile(company?.profile, company?.saved ?? false);
  // An unrecognised legal form falls back to corporation, but a director is then demanded only if
  // legalFormRepresentativeRole also finds a body.
  const structure: LegalStructure = legalFormStructure(legalForm) ?? "corporation";
  const body = legalFormRepresentativeRole(legalForm);
  const directorTitle = body === "board" ? t("titleBoard") : t("titleManagement");
  const requiresDirector = structure === "corporation" && body !== undefined;

  const checks = useFleetPeopleChecks();
  // While the answer is still undefined this counts as no checks, so validation asks for typed
  // details.
  const identityChecks = checks.required === true;
  // Once a person is in this set, asksDetails stops waiting for the check, and gaps it left must
  // be typed.
  const identityChecksPassed = new Set(
    (checks.data?.people ?? [])
      .filter(({ snapshot }) => snapshot.state.status === IdentityVerificationStatus.PROVIDER_APPROVED)
      .map(({ personId }) => personId),
  );

  // Loading earlier would use the fallback structure and seed the first list without the managing
  // directors.
  const ready = organizationId !== "" && company !== undefined;
  const editor = useVerificationPeopleEditor({
    client: readinessPaymentsClient(),
    organizationId,
    structure,
    requiresDirector,
    identityChecks,
    identityChecksPassed,
    enabled: ready,
    seed: (registry) =>
      seedVerificationPeople({
        registry,
        directors: company?.profile?.managingDirectors ?? [],
        account: user,
        requiresDirector,
        directorTitle,
        newId: () => crypto.randomUUID(),
      }),
    onSaved: () => {
      refreshReadiness();
      queryClient.invalidateQueries({ queryKey: verificationPeopleQueryKey(organizationId) });
      checks.refresh();
    },
  });

  const { record, refreshSeed, baseline } = editor;
  // Only a list that was never saved follows the register; after the first save the focus listener
  // is gone.
  const takesSeed = record?.editable === true && record.persons.length === 0;
  useEffect(() => {
    if (!takesSeed) return;
    const refresh = () => document.visibilityState === "visible" && refreshSeed();
    window.addEventListener("focus", refresh);
    return () => window.removeEventListener("focus", refresh);
  }, [takesSeed, refreshSeed]);

  // The editor holds persons only while they are being changed, so null means the saved record is
  // shown.
  const editing = editor.persons !== null;
  const people: readonly VerificationPerson[] = editor.persons ?? record?.persons ?? [];
  // Both belong to the list as it was loaded; a new one begins without them.
  const [triedBaseline, setTriedBaseline] = useState<unknown>(null);
  const [opened, setOpened] = useState<{ baseline: unknown; id: string | null } | null>(null);
  // A choice counts only for the baseline it was made on. After a reload the baseline is a new
  // array, so the first person opens again. A stored null id is also a choice: the user closed the
  // open person, and it stays closed.
  const openId = opened?.baseline === baseline ? opened.id : (baseline?.[0]?.id ?? null);
  const setOpenId = (id: string | null) => setOpened({ baseline, id });
  // Issues stay hidden until a save of this list has failed; from then on they follow the typing,
  // until another list is loaded.
  const issues = editing && triedBaseline === baseline ? editor.issues : [];

  // Resolves to true only when the editor has stored the list. With issues left, it reveals them
  // and moves to the first one instead: if person A is open and the first faulty person is B, B is
  // opened and focus follows a frame later. A sole owner's card is left as it is.
  async function save(): Promise<boolean> {
    if (editing && focusUnread(document)) return false;
    if (editor.issues.length === 0) return editor.save();
    setTriedBaseline(baseline);
    const keys = peopleIssueFieldKeys(editor.issues, people);
    const first = editor.issues.find((issue) => issue.kind === "person");
    if (first && first.personId !== openId && structure !== "sole_owner") setOpenId(first.personId);
    // The person opens and the messages appear with the next frame.
    requestAnimationFrame(() => focusFirstInvalidField(keys));
    return false;
  }

  // No check is matched while editing, so notice, checksOpen and ownCheck are empty then too.
  const checkOf = (person: VerificationPerson): IdentityCheckEntry | undefined =>
    editing || !takesIdentityCheck(person)
      ? undefined
      : checks.data?.people.find(({ personId }) => personId === person.id);
  const viewOf = ({ personId, snapshot }: IdentityCheckEntry) =>
    checks.viewOf({ purpose: IdentityVerificationSubject.FLEET_PERSON, personId }, snapshot);
  // People without a check fall out here, because flatMap drops the empty array.
  const entries = people.flatMap((person) => checkOf(person) ?? []);
  const openEntries = entries.filter((entry) => canActOnCheck(viewOf(entry)));

  return {
    ready: ready && (record !== null || editor.error !== null),
    organizationId,
    editor,
    checks,
    structure,
    directorTitle,
    editing,
    people,
    issues,
    openId,
    setOpenId,
    checkOf,
    viewOf,
    /** What people read before they begin their check. */
    notice: openEntries[0]?.snapshot.notice.text ?? null,
    checksOpen: entries.some((entry) => viewOf(entry) !== "verified"),
    ownCheck: openEntries.find(({ currentUser }) => currentUser) ?? null,
    save,
    /** Begins editing, with somebody's details open. */
    edit: async () => editor.load(true),
    identityChecks,
    identityChecksPassed,
    companyAddress: company?.profile?.registeredAddress,
    // Goes by the session's name, whereas ownCheck goes by the entry's currentUser mark.
    isOwn: (person: VerificationPerson) => isNamed(person, user.name),
  };
}

export type PeopleStepModel = ReturnType<typeof usePeopleStepModel>;
