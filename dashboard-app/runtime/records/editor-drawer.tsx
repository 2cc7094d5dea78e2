import type { FormEvent, ReactNode } from "react";
import { Button, Spinner } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";

type EditorDrawerFormProps = {
  title: string;
  description?: string;
  closeLabel: string;
  saveLabel: string;
  cancelLabel: string;
  isSaving: boolean;
  /** Why it could not be saved. */
  problem?: ReactNode;
  onSubmit: () => void;
  children: ReactNode;
};

type EditorDrawerProps = EditorDrawerFormProps & {
  open: boolean;
  onClose: () => void;
  /** Something has been typed that is not stored. */
  isChanged: boolean;
};

/** A form for one record beside its list. It does not close over changes without asking. */
export function EditorDrawer({ open, onClose, isChanged, ...form }: EditorDrawerProps) {
  return (
    <Drawer open={open} onOpenChange={(next) => next || onClose()} isChanged={isChanged} isSaving={form.isSaving}>
      <DrawerPanel showBackdrop>
        <EditorDrawerForm {...form} />
      </DrawerPanel>
    </Drawer>
  );
}

/** What an `EditorDrawer` shows, for a form that tells its drawer itself what has been typed, as `useRecordForm` does. */
export function EditorDrawerForm({ isSaving, problem, onSubmit, ...props }: EditorDrawerFormProps) {
  function submit(event: FormEvent) {
    event.preventDefault();
    // A picker's own form bubbles through its portal.
    event.stopPropagation();
    if (!isSaving) onSubmit();
  }

  return (
    <>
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
          <Button type="submit" size="sm" disabled={isSaving} className="px-4">
            {isSaving && <Spinner className="size-4" />}
            {props.saveLabel}
          </Button>
          <DrawerClose render={<Button variant="secondary" size="sm" disabled={isSaving} className="px-4" />}>
            {props.cancelLabel}
          </DrawerClose>
        </DrawerPanelFooter>
      </form>
    </>
  );
}
