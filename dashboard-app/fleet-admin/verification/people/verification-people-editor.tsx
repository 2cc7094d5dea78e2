/*
 * Renders the people of a company as cards and, while editing, the controls that concern the list
 * as a whole: adding somebody, choosing the representative and declaring the list complete. It
 * keeps no list of its own: changes go through editor.setPersons and setDeclared into the editor's
 * state and come back through the model as people and issues. Saving is not started here but by
 * the model's save, which focuses fields by the keys from validate-people. The data-field values
 * addPerson, representative and declaration must therefore stay equal to the keys returned there.
 */
import { useId } from "react";
import { useDateFormats } from "#app/runtime";
import { SignInAgainButton } from "#app/session";
import {
  focusFirstInvalidField,
  ReadinessAlert,
  ReadinessFieldError,
  ReadinessNotice,
  useFleetMarketplaceReadiness,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Checkbox, RadioGroup, RadioGroupItem } from "#ui/fields";
import { Button } from "#ui/foundation";
import { useCheckActions } from "../checks/use-check-actions";
import { PersonCard } from "./person-card";
import type { PeopleStepModel } from "./use-people-step-model";
import { personFieldKey } from "./validate-people";
import { fullName, newVerificationPerson } from "./verification-people";

/** The people behind a company, with who represents it and the word that nobody is missing. */
export function VerificationPeopleEditor({ model }: { model: PeopleStepModel }) {
  const t = useTranslations("verificationPeople");
  const tChecks = useTranslations("fleetChecks");
  const dates = useDateFormats();
  // Shared by the cards, so a single dialog is rendered below the list.
  const actions = useCheckActions(model.checks);
  const { data: readiness } = useFleetMarketplaceReadiness();
  // These issues come from the model, not from the editor: they are empty until a save has been
  // tried, so a freshly opened list shows no errors.
  const { editor, structure, editing, people, issues, notice, checks } = model;
  const { record, error, busy } = editor;
  // Also serves as the prefix of the radio ids, which keeps them apart from the checkbox and ties
  // each label to its own button.
  const declarationId = useId();
  // Changes the wording of the representative and declaration fields, and makes a newly added
  // person an owner from the start.
  const isPartnership = structure === "partnership";
  // Picks the messages for the list as a whole. The general confirmNeeded line appears only when
  // the declaration is not itself an issue: a missing last name with the box ticked shows it,
  // while with the box unticked declarationRequired appears instead. Kinds without a text of their
  // own, such as representative, rely on that general line.
  const kinds = new Set(issues.map(({ kind }) => kind));
  // Undefined while readiness is loading, which simply leaves the warning out. It is shown only
  // outside editing.
  const deadline = readiness?.changeReviewDeadline;

  function add() {
    // The id becomes the React key, the radio value and the first part of the field keys, so it
    // must be unique and not empty; otherwise validation reports invalidIds.
    const person = newVerificationPerson(crypto.randomUUID(), isPartnership ? { owner: true } : {});
    // Appends to the newest list rather than to the rendered one, so an edit still waiting to be
    // rendered is not lost.
    editor.setPersons((persons) => [...persons, person]);
    // Opens the new card in place of the one open before. It belongs in the same handler as the
    // append, so that card and fields are rendered before the focus is moved to the first name.
    model.setOpenId(person.id);
    // Its fields appear with the next frame.
    requestAnimationFrame(() => focusFirstInvalidField(new Set([personFieldKey(person.id, "firstName")])));
  }

  // Reloading passes the current mode on: after a conflict the list is fetched with private
  // details and opens again without the unsaved edits, while after a failed load it is fetched for
  // reading. A sole owner sees none of the list-wide controls. Choosing a representative rewrites
  // the flag on the whole list, which leaves exactly one person marked, as validation demands.
  return (
    <div className="flex flex-col gap-4">
      {record && !record.editable && <ReadinessNotice tone="info" title={t("readOnly")} />}
      {editing && readiness?.caseStatus === "approved" && (
        <ReadinessNotice tone="info" title={t("approvedChangeNotice")} />
      )}
      {!editing && deadline && (
        <ReadinessNotice tone="warning" title={t("changeReviewPending", { date: dates.date(new Date(deadline)) })} />
      )}
      {error && (
        <ReadinessAlert title={t(error)}>
          {(error === "loadFailed" || error === "conflict") && (
            <Button variant="outline" size="chat" disabled={busy} onClick={() => editor.load(editing)}>
              {t("reload")}
            </Button>
          )}
          {error === "reauthenticate" && <SignInAgainButton label={t("signInAgain")} />}
        </ReadinessAlert>
      )}
      {checks.error && !editing && <ReadinessFieldError>{tChecks(`errors.${checks.error}`)}</ReadinessFieldError>}

      {record && people.length === 0 && <p className="text-sm text-trovela-grey">{t("empty")}</p>}
      {people.map((person, index) => (
        <PersonCard
          key={person.id}
          model={model}
          actions={actions}
          person={person}
          number={index + 1}
          onAddEmail={() => model.edit()}
        />
      ))}
      {notice && <p className="whitespace-pre-line text-trovela-grey text-xs">{notice}</p>}
      {actions.dialog}

      {editing && structure !== "sole_owner" && (
        <>
          <div data-field="addPerson" className="flex flex-col items-start gap-1">
            <Button variant="outline" size="chat" disabled={busy} onClick={add}>
              {t("add")}
            </Button>
            {kinds.has("noPeople") && <ReadinessFieldError>{t("personRequired")}</ReadinessFieldError>}
            {kinds.has("director") && <ReadinessFieldError>{t("directorRequired")}</ReadinessFieldError>}
            {kinds.has("ownershipTotal") && <ReadinessFieldError>{t("ownershipTotal")}</ReadinessFieldError>}
          </div>
          <fieldset data-field="representative" className="flex flex-col gap-2 text-sm">
            <legend className="mb-2 font-semibold text-base">
              {isPartnership ? t("representativeLabelPartnership") : t("representativeLabel")}
            </legend>
            <RadioGroup
              value={people.find(({ representative }) => representative)?.id ?? ""}
              disabled={busy}
              onValueChange={(id) =>
                editor.setPersons((persons) =>
                  persons.map((person) => ({ ...person, representative: person.id === id })),
                )
              }
            >
              {people.map((person, index) => (
                <span key={person.id} className="flex items-center gap-2">
                  <RadioGroupItem id={`${declarationId}-${person.id}`} value={person.id} />
                  <label htmlFor={`${declarationId}-${person.id}`}>
                    {fullName(person) || t("person", { number: index + 1 })}
                  </label>
                </span>
              ))}
            </RadioGroup>
            <p className="text-trovela-grey text-xs">{t("declarationHint")}</p>
          </fieldset>
          <div data-field="declaration" className="flex flex-col gap-1 text-sm">
            <span className="flex items-start gap-3">
              <Checkbox
                id={declarationId}
                checked={editor.declared}
                disabled={busy}
                onCheckedChange={editor.setDeclared}
              />
              <label htmlFor={declarationId}>{isPartnership ? t("declarationPartnership") : t("declaration")}</label>
            </span>
            {kinds.has("declaration") && <ReadinessFieldError>{t("declarationRequired")}</ReadinessFieldError>}
          </div>
          {issues.length > 0 && !kinds.has("declaration") && (
            <ReadinessFieldError>{t("confirmNeeded")}</ReadinessFieldError>
          )}
        </>
      )}
    </div>
  );
}
