/*
 * Draws one person in one of three forms: a read-only card with the identity check, bare fields
 * for a sole owner, or a card that unfolds when pressed. Edits go by id into the list held by the
 * model's editor, and the model's single `openId` means that at most one person is unfolded.
 * `Header` serves the read-only and the folding form, and `useRoles` words the line under the
 * name.
 */
import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { joinFacts } from "#sdk/locale";
import { useFormatter, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { IdentityCheckActions } from "../checks/identity-check-actions";
import { IdentityCheckBadge } from "../checks/identity-check-state";
import type { useCheckActions } from "../checks/use-check-actions";
import { PersonFields } from "./person-fields";
import type { PeopleStepModel } from "./use-people-step-model";
import { fullName, type VerificationPerson } from "./verification-people";

type PersonCardProps = {
  model: PeopleStepModel;
  actions: ReturnType<typeof useCheckActions>;
  person: VerificationPerson;
  /** Counted from 1, for somebody without a name. */
  number: number;
  /**
   * Handed on only from the read-only card and only if the record is editable; otherwise the check
   * gets no such action.
   */
  onAddEmail: () => void;
};

const CARD = "flex flex-col gap-4 rounded-xl border border-trovela-creme-dark bg-white p-4";

/** One of the people behind a company: shown with the identity check, or being filled in. */
export function PersonCard({ model, actions, person, number, onAddEmail }: PersonCardProps) {
  const t = useTranslations("verificationPeople");
  const { structure, editing, editor, issues, openId, setOpenId, checks } = model;
  // Can be absent, in which case the read-only card shows neither a badge nor buttons for the
  // check.
  const check = model.checkOf(person);
  const label = fullName(person) || t("person", { number });
  // While editing, the model decides from the person as typed; otherwise the check says so, and
  // without a check nobody is marked as "you".
  const isOwn = editing ? model.isOwn(person) : check?.currentUser === true;
  // Called ahead of the returns below, because hooks must run in the same order on each render.
  const roles = useRoles(model, person);
  // Passes a function of the current list instead of a list from this render, so that an edit does
  // not undo another made just before. Entries with other ids are kept as they are.
  const change = (changes: Partial<VerificationPerson>) =>
    editor.setPersons((persons) => persons.map((entry) => (entry.id === person.id ? { ...entry, ...changes } : entry)));
  // Shared by the two editing forms; the read-only card leaves it unused.
  const fields = (
    <PersonFields
      model={model}
      person={person}
      onChange={change}
      onRemove={() => editor.setPersons((persons) => persons.filter(({ id }) => id !== person.id))}
    />
  );

  if (!editing) {
    // Asked for only if there is a check. Badge and buttons need both values.
    const view = check && model.viewOf(check);
    return (
      <article aria-label={label} className={CARD}>
        <Header
          initials={`${person.firstName.charAt(0)}${person.lastName.charAt(0)}`.toUpperCase()}
          label={label}
          isOwn={isOwn}
          roles={roles}
        >
          {check && view && <IdentityCheckBadge check={check} view={view} />}
        </Header>
        {check && view && (
          <IdentityCheckActions
            check={check}
            view={view}
            disabled={checks.busyKey !== null}
            pending={actions.pendingOf(person.id)}
            onVerify={() => actions.verify(check)}
            onShare={() => actions.share(check)}
            onSend={() => actions.send(check)}
            onPhone={() => actions.phone(check)}
            onAddEmail={editor.record?.editable ? onAddEmail : undefined}
            onRefresh={checks.refresh}
          />
        )}
      </article>
    );
  }
  // Ignores `openId`: the fields of a sole owner stay in view, with no header to fold them.
  if (structure === "sole_owner") return <article className={CARD}>{fields}</article>;

  const isOpen = openId === person.id;
  // Only issues tied to this person count, so a fault of the whole list puts no badge on the card.
  const isIncomplete = issues.some((issue) => issue.kind === "person" && issue.personId === person.id);
  return (
    <article aria-label={label} className={CARD}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpenId(isOpen ? null : person.id)}
        className="rounded-md text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <Header label={label} isOwn={isOwn} roles={roles}>
          {isIncomplete && <Badge variant="warning">{t("detailsMissing")}</Badge>}
          <ChevronDown aria-hidden="true" className={cn("size-4 transition-transform", isOpen && "rotate-180")} />
        </Header>
      </button>
      {isOpen && fields}
    </article>
  );
}

type HeaderProps = { initials?: string; label: string; isOwn: boolean; roles: string; children: ReactNode };

/**
 * Made of spans because one use sits inside a button, which may hold only phrasing content. Empty
 * initials leave out the circle: that is so for a person without a name, and for the folding card,
 * which passes none.
 */
function Header({ initials, label, isOwn, roles, children }: HeaderProps) {
  const t = useTranslations("verificationPeople");
  return (
    <span className="flex items-center gap-3">
      {initials && (
        <span
          aria-hidden="true"
          className="flex size-9 shrink-0 items-center justify-center rounded-full bg-trovela-creme font-semibold text-sm"
        >
          {initials}
        </span>
      )}
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex flex-wrap items-center gap-2 font-semibold text-sm">
          {label}
          {isOwn && <Badge variant="secondary">{t("you")}</Badge>}
        </span>
        <span className="text-trovela-grey text-xs">{roles}</span>
      </span>
      {children}
    </span>
  );
}

/** For example "Representative · Managing director · 60%". */
function useRoles({ structure }: PeopleStepModel, person: VerificationPerson): string {
  const t = useTranslations("verificationPeople");
  const format = useFormatter();
  // 10,000 basis points are the whole, so 6,000 gives 60% and 3,333 gives 33.33%, which needs the
  // two decimals.
  const share = format.number(person.ownershipBasisPoints / 10_000, { style: "percent", maximumFractionDigits: 2 });
  // A part that does not apply is false. A sole owner gets neither the representative role nor a
  // share, a share of 0 is left out, and a director's own title takes the place of the general
  // word.
  return joinFacts([
    person.representative && structure !== "sole_owner" && t("representative"),
    person.director && (person.title || t("director")),
    person.owner && (structure === "partnership" ? t("partner") : t("owner")),
    person.owner && person.ownershipBasisPoints > 0 && structure !== "sole_owner" && share,
  ]);
}
