import { type FormEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";

type EditorDrawerProps = {
  open: boolean;
  onClose: () => void;
  title: string;
  description?: string;
  closeLabel: string;
  saveLabel: string;
  cancelLabel: string;
  /** Something has been typed that is not stored. */
  isChanged: boolean;
  isSaving: boolean;
  /** Why it could not be saved. */
  problem?: ReactNode;
  onSubmit: () => void;
  children: ReactNode;
};

/** A form for one record beside its list. It does not close over changes without asking. */
export function EditorDrawer({ open, onClose, isChanged, isSaving, problem, onSubmit, ...props }: EditorDrawerProps) {
  const [isLeaving, setLeaving] = useState(false);

  function close() {
    if (isSaving) return;
    if (isChanged && !isLeaving) setLeaving(true);
    else leave();
  }
  function leave() {
    setLeaving(false);
    onClose();
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    // A picker's own form bubbles through its portal.
    event.stopPropagation();
    if (!isSaving) onSubmit();
  }

  return (
    <Drawer open={open} onOpenChange={(next) => next || close()}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={props.title}
          description={props.description}
          closeLabel={props.closeLabel}
          closeDisabled={isSaving}
        />
        <form noValidate onSubmit={submit} className="flex min-h-0 flex-1 flex-col">
          <DrawerPanelBody>
            <fieldset
              disabled={isSaving}
              className="flex min-w-0 flex-col gap-6 [--st-border-radius:8px] [--st-font-size:14px]"
            >
              {props.children}
            </fieldset>
          </DrawerPanelBody>
          {problem && (
            <p role="alert" className="px-6 pb-4 text-destructive text-sm">
              {problem}
            </p>
          )}
          <DrawerPanelFooter>
            {isLeaving ? (
              <LeaveQuestion onStay={() => setLeaving(false)} onLeave={leave} />
            ) : (
              <>
                <Button type="submit" size="sm" disabled={isSaving} className="px-4">
                  {isSaving && <Spinner className="size-4" />}
                  {props.saveLabel}
                </Button>
                <Button variant="outline" size="sm" disabled={isSaving} onClick={close} className="px-4">
                  {props.cancelLabel}
                </Button>
              </>
            )}
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}

/** Stands in place of a form's buttons when somebody is about to close over changes. */
export function LeaveQuestion({ onStay, onLeave }: { onStay: () => void; onLeave: () => void }) {
  const t = useTranslations("orderEditing");
  const stay = useRef<HTMLButtonElement>(null);
  useEffect(() => stay.current?.focus(), []);
  return (
    <div role="alert" className="flex flex-1 flex-wrap items-center gap-2">
      <p className="basis-full text-sm">{t("leaveQuestion")}</p>
      <Button ref={stay} size="sm" onClick={onStay} className="px-4">
        {t("keepEditing")}
      </Button>
      <Button variant="outline" size="sm" onClick={onLeave} className="px-4">
        {t("discard")}
      </Button>
    </div>
  );
}
