/*
 * Shows the contact form of a stop, in a popover in wide windows and in a bottom sheet elsewhere.
 * DeliveryModal looks after opening, closing and focus, while DeliveryForm holds the entered
 * values and puts a dismiss function into a shared ref, so that a close from outside can save or
 * cancel. Saving first checks phone and email, then reports StopContactDetails, which withContact
 * can merge into a stop. Whether the form is open is the caller's state, to be changed in onSave
 * and onClose.
 */
import { type ComponentProps, useEffect, useRef, useState } from "react";
import {
  buildStopCrmContext,
  type OrderStop,
  type StopActivityChoice,
  type StopCrmContext,
  type StopDeliveryInfo,
  type StopType,
  withStopCustomer,
  withStopPerson,
} from "#app/order-creation";
import { CrmPartyField, CrmSuggestionList, SaveStopButton } from "#app/order-creation/customer";
import { parseShipmentNumbers } from "#app/orders";
import { useIsDesktopBreakpoint } from "#app/runtime";
import { StopArrivalNoticeField } from "#app/support-chat/shipment-notifications";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { PhoneInputLazy, StandardTextarea } from "#ui/fields";
import { Button, StandardInput } from "#ui/foundation";
import { BottomSheet, Popover, PopoverContent, PopoverTitle } from "#ui/overlays";
import { type Reach, unreachableFields } from "./unreachable-fields";

const WIDE = "(min-width: 640px)";
/** The press that opened the form must not close it again. */
const GUARD_MS = 300;

export type ContactField = "company" | "name" | "phone" | "email" | "details";
const fieldId = (field: ContactField) => `delivery-${field}`;

export type StopContactDetails = {
  deliveryInfo: StopDeliveryInfo;
  placeName: string;
  /** Only where the form asks for them. */
  shipmentNumbers?: string[];
  /** Only where the form has a directory. */
  crm?: StopCrmContext | undefined;
};

/** The directory in which a stop's customer is found and kept. */
export type StopDirectory = {
  organizationId: string;
  initial: StopCrmContext | undefined;
  /** The stop's customer is a field of its own; else he comes with the person who is found under the contact. */
  hasCustomers: boolean;
  place: Pick<OrderStop, "address" | "latitude" | "longitude" | "googlePlaceId">;
};

/** Whose rule says whether people at the stop hear of the driver's arrival. */
export type StopNoticeCustomer = Pick<
  ComponentProps<typeof StopArrivalNoticeField>,
  "accountId" | "accountName" | "orderAccountId" | "orderAccountName"
>;

type DeliveryModalProps = {
  open: boolean;
  /** The row that the popover points at in a wide window. */
  anchorEl: Element | null;
  onClose: () => void;
  /**
   * Comes only after the check of phone and email has passed. onClose does not follow it, so the
   * caller has to close the form here as well.
   */
  onSave: (contact: StopContactDetails) => void;
  /** Where the focus goes after saving, when that is not where it came from. */
  focusAfterSave?: () => HTMLElement | null;
  focusField?: ContactField | undefined;
  initialInfo: StopDeliveryInfo;
  emailField?: boolean;
  index: number;
  stopType: StopType;
  activity?: StopActivityChoice | undefined;
  stopPlaceName?: string | undefined;
  arrivalNoticeField?: StopNoticeCustomer | undefined;
  /**
   * Undefined leaves the field out; an empty initial list shows it empty.
   */
  shipmentsField?: { initial: readonly string[] } | undefined;
  directory?: StopDirectory | undefined;
};

/** Whom the driver meets at a stop, and how to get in. */
export function DeliveryModal({
  open,
  anchorEl,
  onClose,
  onSave,
  focusAfterSave,
  focusField,
  emailField = false,
  arrivalNoticeField,
  shipmentsField,
  directory,
  ...stop
}: DeliveryModalProps) {
  const t = useTranslations("deliveryModal");
  const isWide = useIsDesktopBreakpoint(WIDE);
  const form = useRef<{ dismiss: () => void }>(null);
  // Read when the focus goes back after closing. It is reset on opening, so that an earlier save
  // does not steer the focus after a later cancel.
  const wasSaved = useRef(false);
  const isGuarded = useOpeningGuard(open);

  useEffect(() => {
    if (open) wasSaved.current = false;
  }, [open]);

  const title = t(stopContactTitle(stop));
  const { initialInfo, stopPlaceName = "", index, stopType, activity } = stop;
  const { name, phone, details } = initialInfo;
  // A "stop" counts as loading only with the activity "load"; without an activity it is treated as
  // a delivery.
  const isLoading = stopType === "pickup" || (stopType === "stop" && activity === "load");
  // The key is made of values, not of object identity, so a parent that passes equal data in new
  // objects does not wipe the input. A real change of one of these values does begin anew, as does
  // each opening, since open is part of the key.
  const content = (
    <DeliveryForm
      // Another stop, or other values for it, begin a new form.
      key={JSON.stringify([
        [open, index, name, phone, details, stopPlaceName],
        [shipmentsField?.initial, directory?.initial?.crmAccountId],
      ])}
      handle={form}
      initialInfo={initialInfo}
      beginsWithPhone={focusField === "phone"}
      initialPlaceName={stopPlaceName}
      emailField={emailField}
      arrivalNotice={arrivalNoticeField && { ...arrivalNoticeField, stopKind: isLoading ? "pickup" : "delivery" }}
      initialShipmentNumbers={shipmentsField?.initial}
      directory={directory}
      isPickup={isLoading}
      onCancel={onClose}
      onSave={(contact) => {
        wasSaved.current = true;
        onSave(contact);
      }}
    />
  );

  // Answers whether the change may go ahead; on false the popover cancels it. True alone closes
  // nothing, because open is the caller's: a dismissal that turns into a save with a wrong phone
  // number leaves the form open.
  function changeOpen(next: boolean, reason?: string): boolean {
    if (next) return true;
    // Only presses outside are held back: one 200 ms after opening is refused, one after 400 ms
    // dismisses the form. Other reasons take effect at once.
    if (isGuarded.current && reason === "outside-press") return false;
    // With no form mounted the ref is empty, and closing is all that is left to do.
    (form.current?.dismiss ?? onClose)();
    return true;
  }

  if (!isWide) {
    return (
      <BottomSheet open={open} onOpenChange={changeOpen} title={title} className="max-h-[92dvh]">
        {/* The sheet slides under the finger that has opened it, and its second tap means nothing in there. */}
        <div
          onClickCapture={(event) => {
            // A detail of 0 marks a click made by the keyboard or by script, which is let through.
            // Stopping in the capture phase keeps the tap from the buttons and fields inside.
            if (!isGuarded.current || event.detail === 0) return;
            event.preventDefault();
            event.stopPropagation();
          }}
        >
          {content}
        </div>
      </BottomSheet>
    );
  }
  // Without an anchor the popover stays closed even if open is set. After a save the focus goes to
  // the element from focusAfterSave; without a save or without such an element, true leaves the
  // choice to the popover.
  return (
    <Popover
      open={open && anchorEl !== null}
      onOpenChange={(next, details) => {
        if (!changeOpen(next, details.reason)) details.cancel();
      }}
      modal="trap-focus"
    >
      <PopoverContent
        anchor={anchorEl}
        side="inline-end"
        align="start"
        sideOffset={12}
        alignOffset={-8}
        backdrop
        aria-label={title}
        className="w-130 max-w-[95vw] p-5"
        initialFocus={() => document.getElementById(fieldId(focusField ?? "company"))}
        finalFocus={() => (wasSaved.current && focusAfterSave?.()) || true}
      >
        <PopoverTitle className="mb-4 font-semibold text-lg">{title}</PopoverTitle>
        {content}
      </PopoverContent>
    </Popover>
  );
}

/** What the contact of a stop is called. */
export function stopContactTitle({
  stopType,
  activity,
}: {
  stopType: StopType;
  activity?: StopActivityChoice | undefined;
}) {
  // Gives a translation key, not the text. The activity counts only for the type "stop"; pickups
  // and dropoffs ignore it.
  if (stopType !== "stop") return stopType === "pickup" ? "titlePickup" : "titleDropoff";
  if (!activity) return "titleStop";
  return activity === "load" ? "titleLoadingStop" : "titleUnloadingStop";
}

/**
 * Marks the first GUARD_MS after opening. A ref is enough, because the value is read only in event
 * handlers and its end needs no new render.
 */
function useOpeningGuard(open: boolean) {
  const isGuarded = useRef(false);
  useEffect(() => {
    if (!open) return;
    isGuarded.current = true;
    const timer = window.setTimeout(() => {
      isGuarded.current = false;
    }, GUARD_MS);
    // Opened at 0 ms, closed at 100 and opened again at 200, the first timer would end the new
    // guard at 300 instead of 500 if it were not cleared.
    return () => window.clearTimeout(timer);
  }, [open]);
  return isGuarded;
}

type DeliveryFormProps = {
  handle: React.RefObject<{ dismiss: () => void } | null>;
  initialInfo: StopDeliveryInfo;
  /** The phone field takes the focus when it has loaded. */
  beginsWithPhone: boolean;
  initialPlaceName: string;
  emailField: boolean;
  arrivalNotice: (StopNoticeCustomer & { stopKind: "pickup" | "delivery" }) | undefined;
  initialShipmentNumbers: readonly string[] | undefined;
  directory: StopDirectory | undefined;
  isPickup: boolean;
  onSave: (contact: StopContactDetails) => void;
  onCancel: () => void;
};

function DeliveryForm({
  handle,
  initialInfo,
  beginsWithPhone,
  initialPlaceName,
  emailField,
  arrivalNotice,
  initialShipmentNumbers,
  directory,
  isPickup,
  onSave,
  onCancel,
}: DeliveryFormProps) {
  const t = useTranslations("deliveryModal");
  const [info, setInfo] = useState(initialInfo);
  const [placeName, setPlaceName] = useState(initialPlaceName);
  const initialNumbers = initialShipmentNumbers?.join(", ") ?? "";
  const [numbers, setNumbers] = useState(initialNumbers);
  // State without a setter keeps the first object. The fallback {} would otherwise be new in each
  // render, and the comparison in isChanged would report a change that nobody made.
  const [initialCrm] = useState(directory?.initial ?? {});
  const [crm, setCrm] = useState(initialCrm);
  const tCheck = useTranslations("fleetBookingPage.public.validation");
  const [unreachable, setUnreachable] = useState<readonly Reach[]>([]);
  // Holds the same values as info, but can be read at once: the checks and the save run before the
  // next render or after an await, where info from their render may be old.
  const latest = useRef(initialInfo);
  function edit(change: Partial<StopDeliveryInfo>): void {
    latest.current = { ...latest.current, ...change };
    setInfo(latest.current);
    // An error disappears as soon as its field is edited and comes back only through the next
    // check.
    setUnreachable((fields) => fields.filter((field) => !(field in change)));
  }
  // Replaces the verdict only for the fields asked about, so leaving the phone field does not
  // touch an error at the email. The fields found wrong are also returned, because the new state
  // is not yet readable here.
  async function check(checked: readonly Reach[]): Promise<Reach[]> {
    const found = (await unreachableFields(latest.current, initialInfo)).filter((field) => checked.includes(field));
    setUnreachable((fields) => [...fields.filter((field) => !checked.includes(field)), ...found]);
    return found;
  }
  // The info is compared by identity, and edit makes a new object each time: typing a letter in
  // the name and deleting it still counts as a change. Place name and numbers are compared as
  // text, so restoring them counts as unchanged.
  const isChanged =
    info !== initialInfo || placeName !== initialPlaceName || numbers !== initialNumbers || crm !== initialCrm;
  const pickCustomer = (party: CrmOrderPrefill | undefined) => pickParty(party, withStopCustomer);
  const pickPerson = (party: CrmOrderPrefill | undefined) => pickParty(party, withStopPerson);
  // Only values that the party has are copied. One with a name but no phone replaces the name and
  // keeps the phone already typed; without a party the contact fields stay as they are.
  function pickParty(party: CrmOrderPrefill | undefined, withParty: typeof withStopCustomer): void {
    setCrm((records) => withParty(records, party));
    if (!party) return;
    const { contactName, contactPhone, contactEmail } = party;
    edit({
      ...(contactName && { name: contactName }),
      ...(contactPhone && { phone: contactPhone }),
      ...(contactEmail && { email: contactEmail }),
    });
  }

  async function save(): Promise<void> {
    // Both fields are checked again, since a submit by Enter can come before any blur. The first
    // wrong one takes the focus and nothing is saved.
    const [wrong] = await check(["phone", "email"]);
    if (wrong) {
      document.getElementById(fieldId(wrong))?.focus();
      return;
    }
    // The keys shipmentNumbers and crm are present only if the form has these parts. withContact
    // relies on this to tell a removed record from one that was not asked for.
    onSave({
      deliveryInfo: latest.current,
      placeName: placeName.trim(),
      ...(initialShipmentNumbers && { shipmentNumbers: parseShipmentNumbers(numbers) }),
      ...(directory && { crm: buildStopCrmContext(crm, info) }),
    });
  }

  // Has no dependency list on purpose: dismiss must see the values of the latest render. The
  // cleanup empties the ref, so that after unmounting the modal falls back to onClose.
  useEffect(() => {
    // Whoever presses beside the form has not said that the input should be lost; Cancel says so.
    handle.current = { dismiss: isChanged ? save : onCancel };
    return () => {
      handle.current = null;
    };
  });

  // The suggestion list gets an empty text while the name equals the initial one, so a name that
  // was already there is not treated as typed.
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        // React passes events up the component tree even out of a portal, so a form around the
        // modal would otherwise receive this submit too.
        event.stopPropagation();
        save();
      }}
    >
      {directory?.hasCustomers && (
        <CrmPartyField
          organizationId={directory.organizationId}
          label={t("customer")}
          value={crm.crmAccountId ? { id: crm.crmAccountId, name: crm.crmAccountDisplayName ?? "" } : undefined}
          onPick={pickCustomer}
        />
      )}
      <StandardInput
        id={fieldId("company")}
        label={t("company")}
        placeholder={t("companyPlaceholder")}
        value={placeName}
        onChange={(event) => setPlaceName(event.target.value)}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <CrmSuggestionList
          organizationId={directory?.organizationId}
          typed={info.name === initialInfo.name ? "" : info.name}
          onPick={pickPerson}
        >
          <StandardInput
            id={fieldId("name")}
            label={t("contactPerson")}
            autoComplete="off"
            value={info.name}
            onChange={(event) => edit({ name: event.target.value })}
          />
        </CrmSuggestionList>
        <PhoneInputLazy
          id={fieldId("phone")}
          autoFocus={beginsWithPhone}
          label={t("phoneNumber")}
          autoComplete="off"
          value={info.phone}
          errorText={unreachable.includes("phone") && tCheck("customerPhoneInvalid")}
          onChange={(event) => edit({ phone: event.target.value })}
          onBlur={() => check(["phone"])}
        />
      </div>
      {emailField && (
        <StandardInput
          id={fieldId("email")}
          type="email"
          label={t("email")}
          autoComplete="off"
          value={info.email ?? ""}
          errorText={unreachable.includes("email") && tCheck("customerEmailInvalid")}
          onChange={(event) => edit({ email: event.target.value })}
          onBlur={() => check(["email"])}
        />
      )}
      {initialShipmentNumbers && (
        <StandardInput
          label={t("shipmentNumbers")}
          helperText={t("shipmentNumbersHint")}
          autoComplete="off"
          value={numbers}
          onChange={(event) => setNumbers(event.target.value)}
        />
      )}
      <StandardTextarea
        id={fieldId("details")}
        label={t("accessNotes")}
        placeholder={t("accessNotesPlaceholder")}
        minRows={3}
        value={info.details}
        onChange={(event) => edit({ details: event.target.value })}
      />
      {arrivalNotice && (
        <StopArrivalNoticeField
          {...arrivalNotice}
          // Nobody is promised a notice that cannot arrive.
          contact={{ ...info, ...Object.fromEntries(unreachable.map((field) => [field, ""])) }}
          mode={info.arrivalNotice ?? "rule"}
          onModeChange={(mode) => edit({ arrivalNotice: mode })}
        />
      )}
      <div className="flex justify-end gap-2">
        {directory && (
          <SaveStopButton
            organizationId={directory.organizationId}
            stop={{ crm, company: placeName, contact: info, place: directory.place, isPickup }}
            onSaved={setCrm}
          />
        )}
        <Button variant="secondary" size="sm" onClick={onCancel}>
          {t("cancel")}
        </Button>
        <Button type="submit" size="sm">
          {t("save")}
        </Button>
      </div>
    </form>
  );
}

/** A stop with the contact that was entered for it. */
export function withContact(stop: OrderStop, { deliveryInfo, placeName, ...details }: StopContactDetails): OrderStop {
  // The old place name is taken out first, so an emptied field removes it instead of leaving the
  // former one. The mark for a suggested contact goes as well, now that a contact was entered.
  const { placeName: _, crm: known, hasSuggestedContact: _suggested, ...others } = stop;
  // Presence of the key decides, not its value: crm present but undefined removes the record, a
  // missing key keeps the known one. Shipment numbers stay in details and do not reach the stop.
  const crm = "crm" in details ? details.crm : known;
  return { ...others, deliveryInfo, ...(placeName && { placeName }), ...(crm && { crm }) };
}
