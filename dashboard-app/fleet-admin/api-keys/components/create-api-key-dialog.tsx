/*
 * Shows one dialog with two faces: a form that collects the settings of a new API key, and then
 * the secret of the key that was made. CreateApiKeyDialog switches on created, which the parent
 * holds along with open, isSaving and saveError. A valid submit in NewKeyForm calls onCreate; when
 * the parent answers by setting created, NewSecret takes the form's place and the form's state
 * goes with it. From then on the dialog closes through the done button, and the parent hears
 * onClosed when the closing has finished.
 */
import { Check, Copy } from "lucide-react";
import { type FormEvent, useState } from "react";
import { ChoiceCardGroup } from "#app/fleet-admin/tariffs";
import { getDashboardPlatform } from "#app/runtime";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import {
  API_KEY_DELIVERY_SCOPES,
  API_KEY_EXPIRY_DAYS,
  type ApiKeyCreateRequest,
  type ApiKeyMode,
  type ApiKeyScope,
  type CreatedApiKey,
} from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Checkbox, SelectField } from "#ui/fields";
import { Button, Input, Label, Spinner } from "#ui/foundation";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "#ui/overlays";
import { toast } from "#ui/toast";
import { parseExpiryChoice } from "../data/api-keys";

/**
 * Select value for a key without an end. It equals no day count, so parseExpiryChoice finds no
 * match and gives null.
 */
const NEVER = "never";

type CreateApiKeyDialogProps = {
  open: boolean;
  /**
   * The scopes on offer. They set the checkboxes, their order, and the order in which chosen
   * scopes are sent.
   */
  availableScopes: readonly ApiKeyScope[];
  isSaving: boolean;
  saveError: string | null;
  /** The new key, once it is made. */
  created: CreatedApiKey | null;
  onCreate: (request: ApiKeyCreateRequest) => void;
  onClose: () => void;
  /** It is out of sight: now the secret can be forgotten. */
  onClosed: () => void;
};

/** Makes a key, then shows its secret for the one time that it can be seen. */
export function CreateApiKeyDialog({ open, created, isSaving, onClose, onClosed, ...props }: CreateApiKeyDialogProps) {
  // A request to close reaches onClose only while created is null; once there is a secret, it is
  // swallowed. onClosed waits for the end of the closing, so the parent can keep created until
  // then. Clearing it sooner would bring the empty form back into a dialog that is still fading
  // out.
  return (
    // Neither Esc nor a stray click must take the secret away.
    <Dialog
      open={open}
      onOpenChangeComplete={(next) => next || onClosed()}
      onOpenChange={(next) => next || created || onClose()}
    >
      <DialogContent className="max-w-lg text-sm" showCloseButton={false}>
        {created ? <NewSecret created={created} onDone={onClose} /> : <NewKeyForm {...props} isSaving={isSaving} />}
      </DialogContent>
    </Dialog>
  );
}

/**
 * What is left after the outer dialog has used its own props; the rest is passed on to the form
 * unchanged.
 */
type NewKeyFormProps = Omit<CreateApiKeyDialogProps, "open" | "created" | "onClose" | "onClosed">;

function NewKeyForm({ availableScopes, isSaving, saveError, onCreate }: NewKeyFormProps) {
  const t = useTranslations("apiKeys");
  const [label, setLabel] = useState("");
  const [mode, setMode] = useState<ApiKeyMode>("test");
  const [expiry, setExpiry] = useState("365");
  // Ticks at first those delivery scopes that are also on offer. The function runs on mount only,
  // so a later change of availableScopes does not reset the choice.
  const [scopes, setScopes] = useState(() =>
    availableScopes.filter((scope) => (API_KEY_DELIVERY_SCOPES as readonly string[]).includes(scope)),
  );
  // The four inputs are compared as one value. isAttempted stays out, since a failed submit is not
  // something the user has entered.
  useUnsavedChanges(useIsChanged({ label, mode, expiry, scopes }), isSaving);
  const [isAttempted, setAttempted] = useState(false);
  // A label of spaces alone counts as missing, in line with the trimmed label that is sent.
  const isNameMissing = !label.trim();

  function submit(event: FormEvent) {
    event.preventDefault();
    // Set before the checks, because the messages about a missing name or scope stay hidden until
    // a first attempt.
    setAttempted(true);
    // A submit during saving is dropped, so one key is not requested twice.
    if (isSaving || isNameMissing || scopes.length === 0) return;
    // With the label " ERP " and the expiry "90" the request carries "ERP" and the number 90;
    // "never" becomes null.
    onCreate({ label: label.trim(), mode, scopes, expiresInDays: parseExpiryChoice(expiry) });
  }

  // A checkbox change rebuilds scopes by filtering availableScopes, which keeps the offered order
  // and adds no duplicates: with a, b, c on offer and a, c ticked, ticking b gives a, b, c. For
  // its label a scope such as "quotes:create" is looked up as "quotes_create", the form that
  // ScopeKey describes.
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("create.title")}</DialogTitle>
        <DialogDescription>{t("create.description")}</DialogDescription>
      </DialogHeader>
      <form noValidate onSubmit={submit} className="flex flex-col gap-5">
        <Input
          size="sm"
          label={t("create.name")}
          placeholder={t("create.namePlaceholder")}
          value={label}
          maxLength={64}
          disabled={isSaving}
          errorText={isAttempted && isNameMissing ? t("create.nameRequired") : undefined}
          onChange={({ target }) => setLabel(target.value)}
        />
        <div className="flex flex-col gap-1.5">
          <p className="font-medium text-label">{t("mode")}</p>
          <ChoiceCardGroup
            value={mode}
            idPrefix="api-key-mode"
            aria-label={t("mode")}
            disabled={isSaving}
            options={[
              { id: "test", label: t("modes.test") },
              { id: "live", label: t("modes.live") },
            ]}
            onValueChange={setMode}
            className="grid-cols-2"
          />
        </div>
        <fieldset className="min-w-0">
          <legend className="mb-2 font-medium text-label">{t("create.scopes")}</legend>
          <div className="grid gap-3 sm:grid-cols-2">
            {availableScopes.map((scope) => (
              <Label key={scope} className="flex items-center gap-2 font-normal text-sm leading-5">
                <Checkbox
                  checked={scopes.includes(scope)}
                  disabled={isSaving}
                  onCheckedChange={(isOn) =>
                    setScopes(availableScopes.filter((known) => (known === scope ? isOn : scopes.includes(known))))
                  }
                />
                {t(`scopes.${scope.replace(":", "_") as ScopeKey}`)}
              </Label>
            ))}
          </div>
          {isAttempted && scopes.length === 0 && (
            <p role="alert" className="mt-2 text-destructive">
              {t("create.scopeRequired")}
            </p>
          )}
        </fieldset>
        <SelectField
          id="api-key-expiry"
          size="sm"
          label={t("create.expiry")}
          value={expiry}
          disabled={isSaving}
          options={[
            ...API_KEY_EXPIRY_DAYS.map((days) => ({ value: String(days), label: t("create.days", { days }) })),
            { value: NEVER, label: t("noExpiry") },
          ]}
          onValueChange={setExpiry}
          className="max-w-60"
        />
        {saveError && (
          <p role="alert" className="text-destructive">
            {saveError}
          </p>
        )}
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" disabled={isSaving} className="px-4" />}>
            {t("cancel")}
          </DialogClose>
          <Button type="submit" size="sm" disabled={isSaving} className="px-4">
            {isSaving && <Spinner className="size-4" />}
            {t("create.submit")}
          </Button>
        </DialogFooter>
      </form>
    </>
  );
}

/** The catalogs' keys know no colons. */
export type ScopeKey = ApiKeyScope extends infer Scope
  ? Scope extends `${infer Resource}:${infer Action}`
    ? `${Resource}_${Action}`
    : never
  : never;

/**
 * Shows the secret and offers to copy it. The text stays selectable as a whole, so it can still be
 * taken by hand when the clipboard refuses.
 */
function NewSecret({ created, onDone }: { created: CreatedApiKey; onDone: () => void }) {
  const t = useTranslations("apiKeys");
  const [isCopied, setCopied] = useState(false);
  async function copy() {
    try {
      await getDashboardPlatform().clipboard.writeText(created.key);
      // Reached only when the write has succeeded, so the check mark never stands for a failed
      // copy.
      setCopied(true);
    } catch {
      toast.error(t("secret.copyFailed"));
    }
  }
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("secret.title", { name: created.label })}</DialogTitle>
        <DialogDescription>{t("secret.description")}</DialogDescription>
      </DialogHeader>
      <div className="flex items-center gap-2">
        <code className="min-w-0 flex-1 select-all break-all rounded-lg bg-trovela-surface px-3 py-2.5 text-sm">
          {created.key}
        </code>
        <Button variant="outline" size="sm" onClick={copy} className="px-4">
          {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
          {t(isCopied ? "secret.copied" : "secret.copy")}
        </Button>
      </div>
      <DialogFooter>
        <Button size="sm" onClick={onDone} className="px-4">
          {t("secret.done")}
        </Button>
      </DialogFooter>
    </>
  );
}
