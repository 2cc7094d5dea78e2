/*
 * Offers a button for each kind of overlay so that it can be opened by hand. Some overlays keep
 * their own open state through a trigger, while the entity drawer, the bottom sheet and the update
 * prompt are controlled by state held here. No section shares state with another. Actions that
 * would change data in a real screen just close something, raise a toast or do nothing.
 */
import { ArrowDownAZ, Clock, MoreHorizontal, Package } from "lucide-react";
import { useState } from "react";
import { Button, Skeleton } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
  BottomSheet,
  DesktopUpdatePrompt,
  DetailColorSwatch,
  DetailFieldList,
  DetailHint,
  DetailSection,
  DetailStatTiles,
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
  Drawer,
  DrawerBackdrop,
  DrawerErrorState,
  DrawerPanel,
  DrawerPanelBody,
  DrawerPanelFooter,
  DrawerPanelHeader,
  DrawerTitle,
  DrawerTrigger,
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuChoiceItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuGroupLabel,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
  EntityDrawerShell,
  INFO_POPOVER_ACTION_CLASS,
  InfoPopover,
  Popover,
  PopoverContent,
  PopoverTrigger,
  PriceBreakdownPopover,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from "#ui/overlays";
import { toast } from "#ui/toast";
import { BenchCase, BenchSection } from "./bench-section";
import { useSampleTexts } from "./sample-texts";

/**
 * Each entry renders its own BenchCase, so a new kind of overlay needs a component of its own and
 * one line here.
 */
export function OverlaysBench() {
  return (
    <BenchSection title="Overlays">
      <Dialogs />
      <Drawers />
      <Menus />
      <Popovers />
      <Toasts />
      <UpdatePrompt />
    </BenchSection>
  );
}

/**
 * The dialog is left uncontrolled: DialogTrigger opens it and DialogClose closes it. The button
 * inside raises a toast while the dialog is open, which shows how the two layers stack. Save has
 * no handler and leaves the dialog open.
 */
function Dialogs() {
  const text = useSampleTexts();
  return (
    <BenchCase name="dialog, alert dialog">
      <Dialog>
        <DialogTrigger render={<Button variant="outline" size="sm" />}>Dialog</DialogTrigger>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{text.name}</DialogTitle>
            <DialogDescription>{text.help}</DialogDescription>
          </DialogHeader>
          <Button variant="outline" size="sm" className="self-start" onClick={() => toast.success(text.toast)}>
            Toast
          </Button>
          <DialogFooter>
            <DialogClose render={<Button variant="outline" size="sm" />}>{text.cancel}</DialogClose>
            <Button size="sm">{text.save}</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <ConfirmCancellation />
    </BenchCase>
  );
}

/**
 * Used twice, on its own beside the dialog and inside the drawer body, where it opens on top of
 * another overlay. It holds no state and takes no props, so the two uses can't influence each
 * other.
 */
function ConfirmCancellation() {
  const text = useSampleTexts();
  return (
    <AlertDialog>
      <AlertDialogTrigger render={<Button variant="outline" size="sm" />}>Alert dialog</AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{text.title}</AlertDialogTitle>
          <AlertDialogDescription>{text.body}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{text.keep}</AlertDialogCancel>
          <AlertDialogAction className="bg-destructive hover:bg-destructive/90">{text.confirm}</AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

/**
 * Covers three ways to open a panel: a drawer with its own trigger, a record drawer driven by one
 * state value, and a bottom sheet driven by a boolean.
 */
function Drawers() {
  const text = useSampleTexts();
  // One value holds both whether the record drawer is open and what it shows. Undefined means
  // closed, so an open drawer without a state can't occur.
  const [record, setRecord] = useState<"loading" | "error" | "ready">();
  const [sheetOpen, setSheetOpen] = useState(false);
  // Shared by the footer button, the error content and the shell's own close request, so each way
  // out resets the same value.
  const close = () => setRecord(undefined);
  // The shell needs a state even while closed, hence the fallback to ready; closing from loading
  // therefore passes ready as the drawer goes away. onOpenChange acts on false alone, because
  // opening needs a record state that just the buttons supply. Retry goes straight from error to
  // ready without a loading step. The live message is set for ready only. The skeleton carries a
  // hidden title, so the drawer has a name while loading, and the field list includes an empty
  // string and a 0 to show how each is displayed.
  return (
    <BenchCase name="drawers">
      <Drawer>
        <DrawerTrigger render={<Button variant="outline" size="sm" />}>Drawer</DrawerTrigger>
        <DrawerBackdrop />
        <DrawerPanel>
          <DrawerPanelHeader
            title={text.name}
            description={text.help}
            closeLabel={text.cancel}
            onBack={() => toast(text.back)}
            backLabel={text.back}
          />
          <DrawerPanelBody>
            <ConfirmCancellation />
          </DrawerPanelBody>
          <DrawerPanelFooter>
            <Button size="sm">{text.save}</Button>
            <Button size="sm" variant="secondary">
              {text.cancel}
            </Button>
          </DrawerPanelFooter>
        </DrawerPanel>
      </Drawer>

      {(["ready", "loading", "error"] as const).map((state) => (
        <Button key={state} variant="outline" size="sm" onClick={() => setRecord(state)}>
          Details, {state}
        </Button>
      ))}
      <EntityDrawerShell
        open={record !== undefined}
        onOpenChange={(open) => !open && close()}
        state={record ?? "ready"}
        liveMessage={record === "ready" ? text.nameExample : undefined}
        header={<DrawerTitle className="text-xl">{text.nameExample}</DrawerTitle>}
        actions={
          <Button size="chat" variant="outline">
            {text.open}
          </Button>
        }
        footer={
          <Button size="sm" variant="secondary" onClick={close}>
            {text.cancel}
          </Button>
        }
        skeleton={
          <div className="flex flex-col gap-4 p-6">
            <DrawerTitle className="sr-only">{text.name}</DrawerTitle>
            <Skeleton className="h-7 w-48" />
            <Skeleton className="h-24" />
          </div>
        }
        errorContent={<DrawerErrorState variant="error" onRetry={() => setRecord("ready")} onClose={close} />}
      >
        <DetailSection title={text.section} first>
          <DetailStatTiles
            tiles={[
              { label: text.pickup, value: 12 },
              { label: text.delivered, value: 9 },
              { label: text.transport, value: 3 },
            ]}
          />
          <DetailHint icon={Package}>{text.note}</DetailHint>
        </DetailSection>
        <DetailSection title={text.driver}>
          <DetailFieldList
            entries={[
              { label: text.name, value: text.nameExample },
              { label: text.driver, value: "" },
              { label: text.transport, node: <DetailColorSwatch hex="#0f766e" /> },
              { label: text.pickup, value: 0 },
            ]}
          />
        </DetailSection>
      </EntityDrawerShell>

      <Button variant="outline" size="sm" onClick={() => setSheetOpen(true)}>
        Bottom sheet
      </Button>
      <BottomSheet open={sheetOpen} onOpenChange={setSheetOpen} title={text.sortBy}>
        <Button className="w-full" size="sm" onClick={() => setSheetOpen(false)}>
          {text.pickup}
        </Button>
      </BottomSheet>
    </BenchCase>
  );
}

/**
 * One menu holds a plain item, a disabled item, a checkbox and a submenu with a single choice.
 */
function Menus() {
  const text = useSampleTexts();
  // Checkbox and choice are controlled, so they need this state to move at all. It sits outside
  // the menu content and thus survives closing and reopening the menu.
  const [compact, setCompact] = useState(true);
  // Has to equal the value of one of the choice items, pickup or name, or none would be marked.
  const [order, setOrder] = useState("pickup");
  return (
    <BenchCase name="menu">
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button variant="outline" size="sm" />}>
          Menu
          <MoreHorizontal aria-hidden="true" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start">
          <DropdownMenuItem>
            {text.open}
            <DropdownMenuShortcut>⌘O</DropdownMenuShortcut>
          </DropdownMenuItem>
          <DropdownMenuItem disabled>{text.remove}</DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuCheckboxItem checked={compact} onCheckedChange={setCompact}>
            {text.compact}
          </DropdownMenuCheckboxItem>
          <DropdownMenuSub>
            <DropdownMenuSubTrigger inset>{text.sortBy}</DropdownMenuSubTrigger>
            <DropdownMenuSubContent>
              <DropdownMenuRadioGroup value={order} onValueChange={setOrder}>
                <DropdownMenuGroup>
                  <DropdownMenuGroupLabel>{text.sortBy}</DropdownMenuGroupLabel>
                  <DropdownMenuChoiceItem value="pickup" title={text.pickup} description={text.help} icon={Clock} />
                  <DropdownMenuChoiceItem value="name" title={text.name} icon={ArrowDownAZ} />
                </DropdownMenuGroup>
              </DropdownMenuRadioGroup>
            </DropdownMenuSubContent>
          </DropdownMenuSub>
        </DropdownMenuContent>
      </DropdownMenu>
    </BenchCase>
  );
}

/**
 * Goes from a free-form popover to the more specialised ones and a tooltip. The icon button has no
 * text, so its aria-label gives it a name that doesn't depend on the tooltip being open. The price
 * rows are fixed strings and have to add up by hand: 138.50 less 12.00 is the 126.50 of the total.
 */
function Popovers() {
  const text = useSampleTexts();
  return (
    <BenchCase name="popovers, tooltip">
      <Popover>
        <PopoverTrigger render={<Button variant="outline" size="sm" />}>Popover</PopoverTrigger>
        <PopoverContent aria-label={text.note} backdrop>
          <p className="mb-3 text-sm">{text.note}</p>
          <Button size="chat">{text.save}</Button>
        </PopoverContent>
      </Popover>
      <InfoPopover
        label="Info popover"
        title={text.name}
        action={
          <a href="#more" className={INFO_POPOVER_ACTION_CLASS}>
            {text.more}
          </a>
        }
      >
        <p>{text.help}</p>
        <p>{text.body}</p>
      </InfoPopover>
      <PriceBreakdownPopover
        label="Price breakdown"
        rows={[
          { key: "transport", label: text.transport, value: "138,50 €" },
          { key: "saving", label: text.saving, value: "−12,00 €", tone: "saving" },
        ]}
        total={{ label: text.total, value: "126,50 €" }}
      />
      <Tooltip>
        <TooltipTrigger render={<Button variant="ghost" size="icon" aria-label={text.more} />}>
          <MoreHorizontal aria-hidden="true" />
        </TooltipTrigger>
        <TooltipContent>{text.more}</TooltipContent>
      </Tooltip>
    </BenchCase>
  );
}

/**
 * Raises one toast of each variant, with a long duration that leaves time to look at several of
 * them together.
 */
function Toasts() {
  const text = useSampleTexts();
  // Pressing undo raises another toast, which makes the press visible.
  const undo = { children: text.undo, onClick: () => toast.message(text.undo) };
  // Each name is both the button label and the method called on toast, so as const is needed for
  // the lookup to type-check. The error variant alone gets a description and an undo button; for
  // the others the condition is false, and spreading false adds nothing.
  return (
    <BenchCase name="toasts">
      {(["message", "success", "error", "warning", "info", "loading"] as const).map((variant) => (
        <Button
          key={variant}
          variant="outline"
          size="sm"
          onClick={() =>
            toast[variant](text.toast, {
              duration: 60_000,
              ...(variant === "error" && { description: text.toastBody, actionProps: undo }),
            })
          }
        >
          Toast, {variant}
        </Button>
      ))}
    </BenchCase>
  );
}

/**
 * Without as const, phase would widen to string and no longer fit a prop that expects fixed phase
 * names. The two entries contrast an optional update that is ready with a required one still
 * downloading.
 */
const updates = {
  ready: { currentVersion: "1.0.0", phase: "ready", required: false },
  required: { currentVersion: "1.0.0", phase: "downloading", required: true },
} as const;

/**
 * Feeds the prompt canned statuses in place of a real updater.
 */
function UpdatePrompt() {
  // Stores the key and not the status itself; undefined means there is no update to show.
  const [update, setUpdate] = useState<keyof typeof updates>();
  // With no key chosen, the && passes undefined as the status. Checking and installing both clear
  // the key, so either button of the prompt leads back to that state, and the buttons above can
  // bring it up again.
  return (
    <BenchCase name="update prompt">
      {(["ready", "required"] as const).map((name) => (
        <Button key={name} variant="outline" size="sm" onClick={() => setUpdate(name)}>
          Update, {name}
        </Button>
      ))}
      <DesktopUpdatePrompt
        status={update && updates[update]}
        onCheck={() => setUpdate(undefined)}
        onInstall={() => setUpdate(undefined)}
      />
    </BenchCase>
  );
}
