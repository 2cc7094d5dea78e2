/*
 * Creates, edits and deletes one destination in a drawer. The form lives here in two copies: the
 * one being edited and the one last known as stored, and their difference tells the drawer whether
 * there is something to lose. Submitting checks the form, turns it into a payload, saves it and
 * then either closes the drawer or hands the saved destination to onContinue for the rest of its
 * setup. Both copies are filled only on mounting, so the parent must mount the component anew to
 * show another destination.
 */
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { sameJson, useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { EditorDrawer } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { SelectField, Switch } from "#ui/fields";
import { Button, Input, Label } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import {
  deletePodDestination,
  isPodPayloadValid,
  listPodDestinations,
  savePodDestination,
  startDocuwareConnection,
  validateDocuwareMapping,
} from "../data/pod-destinations";
import { type PodDestination, podDestinationSetup } from "../rules/destination";
import {
  POD_DESTINATION_KINDS,
  type PodDestinationForm,
  podDestinationPayload,
  podDestinationToForm,
} from "../rules/destination-form";
import { docuwareMappingsRequest } from "../rules/docuware";
import { DestinationFields } from "./destination-fields";
import { DocuwareFields } from "./docuware-fields";
import { SftpFields } from "./sftp-fields";

/**
 * Target name and features for window.open, spread in as its last two arguments. Because the
 * window has a name, opening it again while it is still there reuses it.
 */
const CONNECT_WINDOW = ["docuware-connect", "width=640,height=760"] as const;

type DestinationEditorProps = {
  open: boolean;
  /** Missing for a new one. */
  destination: PodDestination | undefined;
  onClose: () => void;
  /** Loads the list anew. */
  onChanged: () => Promise<unknown>;
  /** Goes on with a destination that has been saved but is not ready. */
  onContinue: (destination: PodDestination) => void;
};

/** Where proofs are sent, and with which access. Secrets are only ever written. */
export function DestinationEditor({ open, destination, onClose, onChanged, onContinue }: DestinationEditorProps) {
  const t = useTranslations("podDestinations");
  const { capabilities } = useDashboardPlatform();
  const mode = destination ? "edit" : "create";
  // The baseline for isChanged and for spotting SFTP edits. An unfinished destination starts with
  // updateConfiguration on; as this is part of the baseline too, merely opening it doesn't count
  // as a change.
  const [stored, setStored] = useState(() => {
    const known = podDestinationToForm(destination);
    // Whoever goes on with the setup wants to see it.
    const isUnfinished = destination !== undefined && podDestinationSetup(destination) !== "ready";
    return { ...known, updateConfiguration: known.updateConfiguration || isUnfinished };
  });
  const [form, setForm] = useState(stored);
  const [problem, setProblem] = useState<string>();
  const [isDeleting, setDeleting] = useState(false);
  // Every edit also takes away the shown problem, since it may no longer hold for the new values.
  // The functional update merges into the newest form, so two changes in a row don't undo each
  // other.
  const change = (changes: Partial<PodDestinationForm>) => {
    setForm((known) => ({ ...known, ...changes }));
    setProblem(undefined);
  };
  const isDocuware = form.destination === "docuware";
  const isSftp = form.destination === "sftp";

  // An edit has an id, so sending it twice names the same destination. A new one has no id yet, so
  // after a lost answer it is looked for in the list by name and type.
  const save = useChange({
    send: (payload: Record<string, unknown>) => savePodDestination({ id: destination?.id, payload }),
    ifUnanswered: destination
      ? "again"
      : {
          newIn: () => listPodDestinations(),
          isIt: ({ name, type }, payload) => name === payload.name && type === payload.type,
        },
    onSuccess: onChanged,
  });
  // A lost answer counts as success once the id is missing from a freshly read list, which
  // includes an empty list. If the id is still there, the result is undefined rather than false.
  const remove = useChange({
    send: async (id: string): Promise<unknown> => deletePodDestination(id),
    ifUnanswered: async (id) => (await listPodDestinations()).every((left) => left.id !== id) || undefined,
    async onSuccess() {
      // The list is awaited before the drawer closes, so the deleted row is not still standing
      // behind it.
      await onChanged();
      toast.success(t("editor.deleted"));
      onClose();
    },
  });

  // Chooses what follows a save. With a window open and a connection still to be made, the success
  // message is left out, because the sign-in comes next. DocuWare goes on to onContinue whatever
  // its setup state; SFTP does so until its host key is confirmed; the rest close the drawer.
  async function leadOn(saved: PodDestination, popup: Window | null) {
    const isUnconnected = podDestinationSetup(saved) === "unconnected";
    const isWaiting = isUnconnected && popup !== null;
    if (!isWaiting) toast.success(t(isUnconnected ? "toast.savedDocuwareConnectRequired" : "toast.saved"));
    if (saved.type === "docuware") {
      // Comes before connecting, so the editor already shows the saved destination while the
      // sign-in address is being fetched.
      onContinue(saved);
      if (isWaiting) await connect(saved, popup);
      return;
    }
    popup?.close();
    if (saved.type === "sftp" && saved.config.hostKeyConfirmed !== true) onContinue(saved);
    else onClose();
  }

  // Sends the window that is already open to the sign-in page. The destination is saved by now, so
  // a failure here closes only the window and leaves the destination to be connected later.
  async function connect(saved: PodDestination, popup: Window) {
    try {
      popup.location.href = await startDocuwareConnection(saved.id);
      popup.focus();
    } catch {
      popup.close();
      toast.error(t("editor.failed"));
    }
  }

  async function submit() {
    if (!form.name.trim()) return setProblem(t("errors.nameRequired"));
    if (isDocuware && !capabilities.remoteDocumentActions) return setProblem(t("editor.desktopDocuware"));
    // Allows whole numbers from 1 to 20 without leading zeros: "7", "19" and "20" pass, "0", "05"
    // and "21" don't. An empty field skips the check.
    if (form.maxAttempts.trim() && !/^([1-9]|1\d|20)$/.test(form.maxAttempts.trim())) {
      return setProblem(t("editor.maxAttemptsInvalid"));
    }
    // SFTP has no switch for changing settings, so a difference from the baseline turns
    // updateConfiguration on. A changed name alone leaves it as it was.
    const isServerChanged = isSftp && !sameJson(form.sftp, stored.sftp);
    const updateConfiguration = form.updateConfiguration || isServerChanged;
    const { payload, error } = podDestinationPayload({ ...form, updateConfiguration }, mode);
    if (error !== undefined) {
      // Error codes come from the payload rules and may have no text of their own; those fall back
      // to the general message. The cast only satisfies the typed translator.
      const key = `errors.${error}` as "errors.unknown";
      return setProblem(t.has(key) ? t(key) : t("errors.invalidConfig"));
    }
    if (!isPodPayloadValid(payload, mode)) {
      toast.error(t("toast.saveError"));
      return;
    }
    // Stays null except for a new DocuWare destination with an app registration. An existing one
    // that is still unconnected therefore gets the message that a connection is required instead
    // of a window.
    let popup: Window | null = null;
    if (isDocuware && !destination && form.docuwareAuthMode === "app_registration") {
      // Browsers open a window only in answer to a press, so before anything is asked.
      popup = window.open("", ...CONNECT_WINDOW);
      if (!popup) {
        toast.error(t("toast.docuwarePopupBlocked"));
        return;
      }
    }
    const { fieldMappings } = docuwareMappingsRequest(form.docuwareFieldMappingsJson) as { fieldMappings?: [] };
    // Checks the mapping against the connected archive before saving, and a rejection keeps the
    // drawer open. This needs an existing destination while the window above needs a new one, so
    // returning here can't leave a window behind.
    if (destination?.config.connected === true && isDocuware && form.updateConfiguration && fieldMappings) {
      const { error: rejected } = await validateDocuwareMapping(destination.id, fieldMappings);
      if (rejected) return setProblem(rejected);
    }
    save.mutate(payload, {
      onSuccess: (saved) => leadOn(saved, popup),
      // The empty window was opened before the save, so a failed save has to close it again.
      onError() {
        popup?.close();
        setProblem(t("editor.failed"));
      },
    });
  }

  const fields = { form, onChange: change, isStored: destination !== undefined };
  // Nothing is sent to a server that nobody has confirmed.
  const statuses = (["active", "paused", "disabled"] as const).filter(
    (status) => status === form.status || status !== "active" || !isSftp || form.sftp.hostKeySha256,
  );
  // A new destination always shows its settings, an existing one only with the switch on. SFTP
  // fields don't depend on this.
  const offersSettings = !destination || form.updateConfiguration;
  return (
    <EditorDrawer
      open={open}
      onClose={onClose}
      title={t(destination ? "editor.edit" : "add")}
      closeLabel={t("editor.close")}
      saveLabel={t("editor.save")}
      cancelLabel={t("editor.cancel")}
      isChanged={!sameJson(form, stored)}
      isSaving={save.isPending || remove.isPending}
      problem={problem}
      onSubmit={submit}
    >
      {/* Hidden labels stay where they belong, so that they don't lengthen the drawer. */}
      <div className="relative flex flex-col gap-6">
        <Input
          size="sm"
          label={t("columns.name")}
          maxLength={200}
          value={form.name}
          onChange={({ target }) => change({ name: target.value })}
        />
        {!destination && (
          <SelectField
            id="pod-destination-kind"
            size="sm"
            label={t("columns.type")}
            value={form.destination}
            options={POD_DESTINATION_KINDS.map((kind) => ({ value: kind, label: t(`kinds.${kind}`) }))}
            onValueChange={(kind) => change({ destination: kind })}
          />
        )}
        {(destination || !isSftp) && (
          <SelectField
            id="pod-destination-status"
            size="sm"
            label={t("editor.status")}
            value={form.status}
            options={statuses.map((status) => ({ value: status, label: t(`status.${status}`) }))}
            onValueChange={(status) => change({ status })}
          />
        )}
        {destination && !isSftp && (
          <Label className="flex items-center justify-between gap-4 text-sm">
            <span>
              {t("editor.changeSettings")}
              {!form.updateConfiguration && (
                <span className="block font-normal text-trovela-grey">{t("editor.settingsKept")}</span>
              )}
            </span>
            <Switch
              checked={form.updateConfiguration}
              onCheckedChange={(updateConfiguration) => change({ updateConfiguration })}
            />
          </Label>
        )}
        {isSftp ? (
          <SftpFields
            form={form.sftp}
            destination={destination}
            onChange={(changes) => change({ sftp: { ...form.sftp, ...changes } })}
            onTested={(hostKeySha256) => {
              // The test itself has stored this.
              const keep = (known: PodDestinationForm): PodDestinationForm => ({
                ...known,
                status: known.status === "disabled" ? known.status : "active",
                sftp: { ...known.sftp, hostKeySha256 },
              });
              // The same update goes into both copies. Changing only the form would mark the
              // drawer as changed by something already stored, while replacing the baseline with
              // the whole form would hide other unsaved edits. Paused becomes active here;
              // disabled stays.
              setForm(keep);
              setStored(keep);
              onChanged();
            }}
          />
        ) : isDocuware ? (
          offersSettings && <DocuwareFields {...fields} destination={destination} />
        ) : (
          offersSettings && <DestinationFields {...fields} />
        )}
        <Input
          size="sm"
          inputMode="numeric"
          label={t("editor.maxAttempts")}
          value={form.maxAttempts}
          onChange={({ target }) => change({ maxAttempts: target.value })}
        />
        {destination?.capabilities.canDelete && (
          <div className="border-t pt-4">
            <Button
              variant="ghost"
              size="chat"
              onClick={() => {
                // Clears the error of an earlier attempt, which the dialog would otherwise show as
                // soon as it opens.
                remove.reset();
                setDeleting(true);
              }}
            >
              <Trash2 aria-hidden="true" />
              {t("editor.delete")}
            </Button>
            <ConfirmDialog
              open={isDeleting}
              title={t("editor.delete")}
              description={t("editor.deleteQuestion")}
              cancelLabel={t("editor.cancel")}
              confirmLabel={t("editor.delete")}
              isDestructive
              isPending={remove.isPending}
              error={remove.isError && t("editor.failed")}
              onConfirm={() => remove.mutate(destination.id)}
              onClose={() => setDeleting(false)}
            />
          </div>
        )}
      </div>
    </EditorDrawer>
  );
}
