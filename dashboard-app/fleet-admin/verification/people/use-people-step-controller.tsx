/*
 * Turns the people step's model into what a drawer or page has to show: a title, a body, up to two
 * actions and some flags. Data comes from usePeopleStepModel for the active organization, and the
 * buttons call back into it through edit and save. Until the model is ready the body is a pending
 * status and neither action is offered.
 */
import { type ReadinessForm, ReadinessPendingStatus, useActiveFleetOrganizationId } from "#app/verification/readiness";
import { IdentityVerificationSubject } from "#sdk/gen/payments/v1/identity_verification_pb";
import { useTranslations } from "#ui/environment";
import { usePeopleStepModel } from "./use-people-step-model";
import { VerificationPeopleEditor } from "./verification-people-editor";

const TITLES = { corporation: "title", sole_owner: "titleSoleOwner", partnership: "titlePartnership" } as const;

/** The people behind the open fleet, to be shown in a drawer or as a page. */
export function usePeopleStepController() {
  const t = useTranslations("verificationPeople");
  const model = usePeopleStepModel(useActiveFleetOrganizationId() ?? "");
  const { ready, editor, editing, structure, checks, ownCheck } = model;
  // Decides the buttons below: while editing, save is primary. Otherwise edit is primary, unless a
  // check notice is showing, in which case edit becomes the secondary action.
  const canEdit = ready && editor.record?.editable === true;
  const edit = {
    label: t("edit"),
    disabled: editor.busy,
    onClick: () => {
      model.edit();
    },
  };
  const save = { label: editor.busy ? t("saving") : t("save"), disabled: editor.busy, onClick: model.save };

  const form: ReadinessForm = {
    title: t(TITLES[structure]),
    body: ready ? <VerificationPeopleEditor model={model} /> : <ReadinessPendingStatus label={t("loading")} />,
    dirty: editor.dirty,
    primaryAction: !canEdit ? undefined : editing ? save : model.notice ? undefined : edit,
    secondaryAction: canEdit && !editing && model.notice ? edit : undefined,
  };
  // Busy has two meanings here: with an open list it is a save, without one it is a load.
  return {
    ...form,
    saving: editing && editor.busy,
    /** Nobody can tell yet whether there is something to fill in. */
    loading: !ready || (!editing && editor.busy),
    editing,
    structure,
    checksOpen: model.checksOpen,
    identityChecks: model.identityChecks,
    ownCheck: ownCheck && {
      start: () => {
        const subject = { purpose: IdentityVerificationSubject.FLEET_PERSON, personId: ownCheck.personId };
        return checks.start(subject, ownCheck.snapshot);
      },
      busy: checks.busyKey !== null,
    },
  };
}

export type PeopleStep = ReturnType<typeof usePeopleStepController>;
