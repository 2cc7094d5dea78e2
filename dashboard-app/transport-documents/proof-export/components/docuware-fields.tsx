/*
 * Renders the DocuWare part of the destination form: sign-in, target, content and field mappings.
 * Most values live in the parent's form and go back to it as partial changes. Two parts do more:
 * the target fields read the file cabinets and store dialogs from the server once the destination
 * is connected, and the mapping fields keep their rows in local state and pass them on as text. A
 * new destination is therefore saved and connected first, and gets its target afterwards.
 */
import { useQuery } from "@tanstack/react-query";
import { Plus, X } from "lucide-react";
import { useState } from "react";
import { NotRead } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Checkbox, SelectField, Switch } from "#ui/fields";
import { Button, Input, Label, Skeleton } from "#ui/foundation";
import { listDocuwareTargets } from "../data/pod-destinations";
import type { PodDestination } from "../rules/destination";
import {
  type DocuwareMappingRow,
  docuwareMappingRows,
  docuwareMappingText,
  POD_ARTIFACTS,
  POD_CHECKPOINTS,
} from "../rules/docuware";
import { SFTP_SOURCE_NAMES } from "../rules/sftp-form";
import { type DestinationFieldsProps, TextField } from "./destination-fields";

/**
 * Shown only for an app registration with the switch for an own one turned on.
 */
const REGISTRATION = ["docuwareClientId", "docuwareClientSecret", "docuwareScope", "docuwareOrganizationGuid"] as const;

/** The archive of a company in DocuWare: who signs in, what is sent, and where it is filed. */
export function DocuwareFields(props: DestinationFieldsProps & { destination: PodDestination | undefined }) {
  const { form, onChange, destination } = props;
  const t = useTranslations("podDestinations");
  const isRegistered = form.docuwareAuthMode === "app_registration";
  // Returns a new array and never changes the one in the form. A name that is added goes to the
  // end: from ["a", "b"], toggling "a" gives ["b"], and toggling it again gives ["b", "a"].
  const toggle = <Name extends string>(names: readonly Name[], name: Name) =>
    names.includes(name) ? names.filter((other) => other !== name) : [...names, name];
  // The switch for an own registration sets two values in one change, so that what is shown and
  // the source that is saved can't drift apart. Turning it off hides the registration fields but
  // doesn't empty them. The target fields wait for connected to be exactly true, which also
  // guarantees them a destination.
  return (
    <div className="flex flex-col gap-4">
      <TextField name="docuwareBaseUrl" {...props} />
      <SelectField
        id="pod-docuware-auth"
        size="sm"
        label={t("fields.docuwareAuthMode")}
        value={form.docuwareAuthMode}
        options={[
          { value: "app_registration", label: t("fields.docuwareAppRegistration") },
          { value: "password", label: t("fields.docuwarePasswordMode") },
        ]}
        onValueChange={(docuwareAuthMode) => onChange({ docuwareAuthMode })}
      />
      {isRegistered && (
        <Label className="flex items-center justify-between gap-4 text-sm">
          {t("fields.docuwareOwnRegistration")}
          <Switch
            checked={form.docuwareShowCustomRegistration}
            onCheckedChange={(isOwn) =>
              onChange({
                docuwareShowCustomRegistration: isOwn,
                docuwareAppRegistrationSource: isOwn ? "custom" : "managed",
              })
            }
          />
        </Label>
      )}
      {isRegistered &&
        form.docuwareShowCustomRegistration &&
        REGISTRATION.map((name) => <TextField key={name} name={name} {...props} />)}
      {!isRegistered && (
        <>
          <TextField name="docuwareUsername" {...props} />
          <TextField name="docuwarePassword" {...props} />
        </>
      )}
      {destination?.config.connected === true && <TargetFields {...props} destination={destination} />}
      <SelectField
        id="pod-docuware-content"
        size="sm"
        label={t("fields.docuwareContent")}
        value={form.docuwareContentPreset}
        options={[
          { value: "complete", label: t("fields.docuwareComplete") },
          { value: "signed_delivery_note", label: t("fields.docuwareSignedNote") },
          { value: "custom", label: t("fields.docuwareCustom") },
        ]}
        onValueChange={(docuwareContentPreset) => onChange({ docuwareContentPreset })}
      />
      {form.docuwareContentPreset === "custom" && (
        <div className="grid grid-cols-2 gap-4 text-sm">
          <fieldset className="flex flex-col gap-2">
            <legend className="mb-2 font-medium">{t("fields.docuwareCheckpoints")}</legend>
            {POD_CHECKPOINTS.map((name) => (
              <Label key={name} className="flex items-center gap-2">
                <Checkbox
                  checked={form.docuwareContentCheckpoints.includes(name)}
                  onCheckedChange={() =>
                    onChange({ docuwareContentCheckpoints: toggle(form.docuwareContentCheckpoints, name) })
                  }
                />
                {t(`checkpoints.${name}`)}
              </Label>
            ))}
          </fieldset>
          <fieldset className="flex flex-col gap-2">
            <legend className="mb-2 font-medium">{t("fields.docuwareArtifacts")}</legend>
            {POD_ARTIFACTS.map((name) => (
              <Label key={name} className="flex items-center gap-2">
                <Checkbox
                  checked={form.docuwareContentArtifactKinds.includes(name)}
                  onCheckedChange={() =>
                    onChange({ docuwareContentArtifactKinds: toggle(form.docuwareContentArtifactKinds, name) })
                  }
                />
                {t(`artifacts.${name}`)}
              </Label>
            ))}
          </fieldset>
        </div>
      )}
      <MappingFields {...props} />
    </div>
  );
}

/**
 * Unlike its parent, this needs an existing destination, because the targets are asked for by its
 * id.
 */
function TargetFields({ form, onChange, destination }: DestinationFieldsProps & { destination: PodDestination }) {
  const t = useTranslations("podDestinations");
  // The key starts like that of the destination list, so invalidating "pod-destinations" as a
  // prefix reaches both. The id keeps the targets of different destinations apart.
  const query = useQuery({
    queryKey: ["pod-destinations", "docuware", destination.id],
    // Passing the signal on lets the request be cancelled when the fields go away before it is
    // answered.
    queryFn: ({ signal }) => listDocuwareTargets(destination.id, signal),
    meta: { silent: true },
  });
  const { data } = query;
  // Covers both waiting and failure, as neither has data. If a later refetch fails, the earlier
  // data remains and the fields stay usable.
  if (!data) {
    const waiting = <Skeleton className="h-34" />;
    return <NotRead of={query} inline failed={t("editor.targetsFailed")} waiting={waiting} />;
  }
  const cabinets = data.targets;
  // The choice in the form comes first, then the one the server reports as selected. It has to be
  // || and not ??, because the form stands for "nothing chosen" with an empty string.
  const cabinetId = form.docuwareFileCabinetId || data.selectedFileCabinetId;
  // Store dialogs belong to one cabinet. With no cabinet chosen, or one that is no longer listed,
  // the list is empty and the second field is disabled.
  const dialogs = cabinets.find(({ id }) => id === cabinetId)?.storeDialogs ?? [];
  const options = (entries: readonly { id: string; name: string }[]) =>
    entries.map(({ id, name }) => ({ value: id, label: name }));
  // Choosing a cabinet empties the dialog in the form, as the old one belongs to another cabinet.
  // Choosing a dialog writes the cabinet as well: if the form has "" and the server reports "A",
  // picking "d1" stores both "d1" and "A". Otherwise the dialog would be saved without the cabinet
  // it was picked from.
  return (
    <>
      <SelectField
        id="pod-docuware-cabinet"
        size="sm"
        label={t("fields.docuwareFileCabinetId")}
        placeholder={t("fields.docuwareChooseTarget")}
        value={cabinetId}
        options={options(cabinets)}
        onValueChange={(docuwareFileCabinetId) => onChange({ docuwareFileCabinetId, docuwareStoreDialogId: "" })}
      />
      <SelectField
        id="pod-docuware-dialog"
        size="sm"
        label={t("fields.docuwareStoreDialogId")}
        placeholder={t("fields.docuwareChooseTarget")}
        disabled={dialogs.length === 0}
        value={form.docuwareStoreDialogId || data.selectedStoreDialogId}
        options={options(dialogs)}
        onValueChange={(docuwareStoreDialogId) =>
          onChange({ docuwareStoreDialogId, docuwareFileCabinetId: cabinetId ?? "" })
        }
      />
    </>
  );
}

function MappingFields({ form, onChange }: DestinationFieldsProps) {
  const t = useTranslations("podDestinations");
  // The text is parsed once, on mounting. From then on the rows are the source and the text in the
  // form follows them; a change made to that text elsewhere would not show here.
  const [{ rows, invalid }, setMappings] = useState(() => docuwareMappingRows(form.docuwareFieldMappingsJson));
  // Sole way to alter rows, so the local rows and the form's text change together. It also takes
  // away the warning about an unreadable mapping, since the text has just been written anew from
  // rows.
  const change = (next: DocuwareMappingRow[]) => {
    setMappings({ rows: next, invalid: false });
    onChange({ docuwareFieldMappingsJson: docuwareMappingText(next) });
  };
  // Replaces one row and spreads the old one first, so parts without an input here, such as
  // itemElementName, survive an edit.
  const changeRow = (index: number, changes: Partial<DocuwareMappingRow>) =>
    change(rows.map((row, at) => (at === index ? { ...row, ...changes } : row)));
  // The inputs take their values from the rows, so after a removal in the middle each position
  // shows the row that moved up: removing the second of three leaves the third at index 1. The
  // literal input appears only for the source "literal"; choosing another source hides the text
  // but leaves it in the row.
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-2 font-medium text-label">{t("fields.docuwareMappings")}</legend>
      {invalid && (
        <p role="alert" className="text-destructive text-sm">
          {t("errors.docuware_field_mappings_invalid")}
        </p>
      )}
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows have no names of their own, and are only added at the end.
        <div key={index} className="relative grid grid-cols-[minmax(0,1fr)_minmax(0,1fr)_auto] items-start gap-2">
          <Input
            size="sm"
            aria-label={t("fields.docuwareField")}
            value={row.fieldName}
            onChange={({ target }) => changeRow(index, { fieldName: target.value })}
          />
          <div className="flex flex-col gap-1">
            <SelectField
              id={`pod-mapping-${index}`}
              size="sm"
              className="gap-0"
              label={<span className="sr-only">{t("fields.docuwareSource")}</span>}
              placeholder={t("fields.docuwareChooseTarget")}
              value={row.source}
              options={SFTP_SOURCE_NAMES.map((source) => ({ value: source, label: t(`sftpFile.sources.${source}`) }))}
              onValueChange={(source) => changeRow(index, { source })}
            />
            {row.source === "literal" && (
              <Input
                size="sm"
                aria-label={t("sftpFile.literal")}
                value={row.literal}
                onChange={({ target }) => changeRow(index, { literal: target.value })}
              />
            )}
          </div>
          <Button
            variant="ghost"
            size="icon"
            className="size-11"
            aria-label={t("sftpFile.removeField", { name: row.fieldName })}
            onClick={() => change(rows.filter((_, at) => at !== index))}
          >
            <X aria-hidden="true" className="size-4" />
          </Button>
        </div>
      ))}
      <Button
        variant="ghost"
        size="chat"
        className="self-start"
        onClick={() => change([...rows, { fieldName: "", source: "", literal: "", itemElementName: "" }])}
      >
        <Plus aria-hidden="true" />
        {t("fields.docuwareAddMapping")}
      </Button>
    </fieldset>
  );
}
