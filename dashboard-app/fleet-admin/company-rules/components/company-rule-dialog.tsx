import { type FormEvent, type ReactNode, useRef } from "react";
import { EditorDialog, useIsChanged } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Field, focusInvalid } from "#ui/fields";
import { Button, cn, Spinner } from "#ui/foundation";
import { DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";

/** What every dialog of the rules is given by the view that opens it. */
export type RuleDialogFrame = {
  open: boolean;
  isSaving: boolean;
  saveError: string | null;
  onClose: () => void;
  onReload: () => void;
  onRemove?: (() => void) | undefined;
};

type CompanyRuleDialogProps = RuleDialogFrame & {
  title: string;
  /** What stands in the fields. */
  values: object;
  /** What the entries lack; said once somebody has tried to save them. */
  invalid: string | null;
  onSubmit: () => void;
  className?: string;
  children: ReactNode;
};

/** One rule or one part of an agreement. It stays open until it is stored, with everything that was typed. */
export function CompanyRuleDialog({ open, title, invalid, isSaving, saveError, ...props }: CompanyRuleDialogProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const fields = useRef<HTMLFieldSetElement>(null);

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (isSaving) return;
    props.onSubmit();
    focusInvalid(fields.current);
  }

  return (
    <EditorDialog
      open={open}
      onClose={props.onClose}
      isSaving={isSaving}
      isChanged={useIsChanged(props.values)}
      className={cn("max-w-lg", props.className)}
    >
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
      </DialogHeader>
      <form noValidate onSubmit={submit} className="flex flex-col gap-5 text-sm">
        <fieldset ref={fields} disabled={isSaving} className="flex min-w-0 flex-col gap-5">
          {props.children}
        </fieldset>
        {invalid && (
          <p role="alert" className="text-destructive">
            {invalid}
          </p>
        )}
        {saveError && (
          <div role="alert" className="flex items-center gap-3 text-destructive">
            <p className="min-w-0 flex-1">{saveError}</p>
            <Button variant="outline" size="chat" disabled={isSaving} onClick={props.onReload}>
              {t("reload")}
            </Button>
          </div>
        )}
        <DialogFooter>
          {props.onRemove && (
            <Button
              variant="ghost"
              size="sm"
              disabled={isSaving}
              onClick={props.onRemove}
              className="px-4 text-destructive sm:me-auto"
            >
              {t("removeEntry")}
            </Button>
          )}
          <Button variant="secondary" size="sm" disabled={isSaving} onClick={props.onClose} className="px-4">
            {t("cancel")}
          </Button>
          <Button type="submit" size="sm" disabled={isSaving} className="px-4">
            {isSaving && <Spinner className="size-4" />}
            {t(isSaving ? "saving" : "save")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}

type RuleFieldProps = {
  label: string;
  htmlFor?: string;
  /** Whether a picker still lacks its choice. */
  isMissing?: boolean;
  children: ReactNode;
};

/** A label above something that is no plain field: a picker, or a value that cannot be changed. */
export function RuleField({ htmlFor, isMissing, ...field }: RuleFieldProps) {
  const t = useTranslations("fleetMarketplaceReadiness.form");
  const tie = isMissing === undefined ? { htmlFor: htmlFor ?? null } : { error: isMissing && t("fieldRequired") };
  return <Field {...tie} {...field} />;
}
