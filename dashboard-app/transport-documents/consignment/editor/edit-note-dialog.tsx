/*
 * Edits a note in a dialog of sections, each closed until it is opened or lacks something. The
 * form holds the values; from them each render derives the contents, the list of missing fields
 * and the errors, so all three follow the typing. A submit of a draft goes straight to the save,
 * while an issued note must first be complete and have a reason. The save sends the version it was
 * based on, and its outcome goes to the callbacks of the caller.
 */
import { create } from "@bufbuild/protobuf";
import { type FormEvent, useRef, useState } from "react";
import { useRecordForm } from "#app/runtime/records";
import { findMissingConsignmentFields } from "#sdk/consignments";
import {
  type Consignment,
  ConsignmentFormat,
  type ConsignmentGoodsLine,
  ConsignmentPartySchema,
  ConsignmentPlaceSchema,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox, DateField, StandardTextarea, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { Label } from "#ui/foundation";
import {
  ConsignmentDialog,
  ConsignmentDialogFooter,
  ConsignmentFailure,
  ConsignmentSubmitButton,
} from "../components/consignment-dialog";
import { useConsignmentFormat } from "../components/use-consignment-format";
import type { ConsignmentClient } from "../data/consignment-clients";
import { editSectionOf } from "../rules/edit-sections";
import { noteContents, noteValues, PARTIES_AND_PLACES } from "../rules/note-form";
import { EditSection } from "./edit-section";
import { GoodsLineFields } from "./goods-line-fields";
import { AddressFields, type FieldErrors, NoteInput } from "./note-fields";

export const MAX_REASON_LENGTH = 2000;

/**
 * Each name serves as key of the contents, as translation key, as section name and as start of the
 * error paths, such as "sender.legalName", so it can't be changed in one place alone.
 */
const PARTIES = ["sender", "carrier", "consignee"] as const;

type EditNoteDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  order: Order;
  /** Begins by saying what the note lacks. */
  showMissing: boolean;
  onClose: () => void;
  onSaved: () => unknown;
  /**
   * Gets the error in addition to the message that the dialog itself shows above its buttons.
   */
  onFailed: (error: unknown) => unknown;
};

/** Changes what a note says. Once it is issued, that makes a new version, with a reason. */
export function EditNoteDialog({ client, note, order, showMissing, onClose, ...on }: EditNoteDialogProps) {
  const t = useTranslations("consignments");
  const format = useConsignmentFormat();
  const { values, change, ...form } = useRecordForm({
    record: note,
    valuesOf: noteValues,
    together: PARTIES_AND_PLACES,
    // If the answer carries no note, the one the dialog was opened with stands in.
    async read() {
      const { consignment } = await client.getConsignment({ consignmentId: note.id });
      return consignment ?? note;
    },
    // Takes record and values as handed in, so that the expected version and the contents sent
    // belong together. The reason is declared further down, which works because this runs only
    // after a render has finished. For a draft it is sent empty.
    async save({ record, values: saved }, requestId) {
      const { consignment } = await client.saveConsignment({
        consignmentId: record.id,
        orderId: record.orderId,
        expectedVersion: record.version,
        mode: saved.mode,
        contents: noteContents(saved),
        amendmentReason: record.state === ConsignmentStatus.DRAFT ? "" : reason.trim(),
        requestId,
      });
      return consignment ?? record;
    },
  });
  const { save } = form;
  // After its save, the dialog only waits for the note that it has led to.
  const isBusy = save.isPending || save.isSuccess;
  // Built anew from the form's values at each render; the summaries, the fields and the check for
  // missing entries read from this and not from the saved note.
  const contents = noteContents(values);
  const [reason, setReason] = useState("");
  // Judged at each submit of an issued note and not while typing, so the message stands until the
  // next try.
  const [isReasonMissing, setReasonMissing] = useState(false);
  const reasonField = useRef<HTMLTextAreaElement>(null);
  // Whether missing fields are marked. It begins on if the caller asks for it, else turns on at
  // the first submit of an incomplete issued note. It isn't turned off again, but each mark goes
  // once its field is filled.
  const [hints, setHints] = useState(showMissing);
  const missing = findMissingConsignmentFields(contents);
  // The function runs at the first render only, so the sections opened for missing fields are
  // those missing at that time. Names are added later but not removed: a section stays open after
  // its last gap is filled, and its fields don't vanish under the person typing.
  const [open, setOpen] = useState(() => new Set(showMissing ? missing.map(editSectionOf) : []));
  // Asks the form's record, as the save does, and not the note handed in. The field for the reason
  // and the reason sent thus follow the same state.
  const isDraft = form.record.state === ConsignmentStatus.DRAFT;
  // Used when the dialog opens to find the first field marked invalid, which then gets the focus.
  const formElement = useRef<HTMLFormElement>(null);

  // Gives a text only if hints are on and exactly this path is missing. With "sender.address"
  // missing, that field is marked and "sender.countryCode" is not.
  const errorOf: FieldErrors = (path) => (hints && missing.includes(path) ? t("required") : undefined);
  // The name has to be the one that editSectionOf gives for the section's fields, or a gap would
  // be marked inside a section that stays closed. Goods are named by position, the first being
  // "goods-0", while their changes are filed under the line's key in the form.
  const section = (name: string) => ({
    isOpen: open.has(name),
    // A new set is needed, as React skips the render if it gets the same object back.
    onOpen: () => setOpen((known) => new Set([...known, name])),
  });
  // A line is tied to the order by its id. If the order has no shipment details, no such line or
  // no unit for it, the unit can be chosen freely.
  const isUnitFixed = ({ lineId }: ConsignmentGoodsLine) =>
    order.shipmentDetails?.lines.some((line) => line.lineId === lineId && line.unitCode !== "") ?? false;

  // React passes submit events up the component tree even out of a portal, so without the stop a
  // form around this dialog would receive this one too.
  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (!isDraft) {
      // Set before the check of the fields returns, so one press shows both a missing reason and
      // missing fields.
      setReasonMissing(!reason.trim());
      // Drafts may wait for what is missing; what people sign has to be whole.
      if (missing.length > 0) {
        setHints(true);
        // Sections with gaps are added to those already open, since a closed section doesn't
        // render its fields and their errors would be unseen.
        setOpen((known) => new Set([...known, ...missing.map(editSectionOf)]));
        return;
      }
      if (!reason.trim()) {
        // Reached only when no field is missing; until then the focus isn't drawn to the reason.
        reasonField.current?.focus();
        return;
      }
    }
    save.mutate(undefined, { onSuccess: on.onSaved, onError: on.onFailed });
  }

  return (
    <ConsignmentDialog
      wide
      title={t("editTitle")}
      busy={isBusy}
      isChanged={form.isChanged || reason.trim() !== ""}
      onClose={onClose}
      initialFocus={() => formElement.current?.querySelector<HTMLElement>("[aria-invalid=true]") ?? true}
    >
      <form ref={formElement} noValidate onSubmit={submit} className="flex flex-col gap-4">
        {hints && missing.length > 0 && (
          <p role="status" className="rounded-lg bg-amber-bg px-4 py-3 text-amber-text text-sm">
            {t("missing", { count: missing.length })}
          </p>
        )}
        <fieldset disabled={isBusy} className="flex min-w-0 flex-col gap-3">
          {isDraft && (
            <ToggleGroup
              aria-label={t("modes.label")}
              value={values.mode === ConsignmentFormat.PAPER ? "paper" : "electronic"}
              onValueChange={(next) =>
                next && change({ mode: next === "paper" ? ConsignmentFormat.PAPER : ConsignmentFormat.ELECTRONIC })
              }
            >
              <ToggleGroupItem value="electronic">{t("modes.electronic")}</ToggleGroupItem>
              <ToggleGroupItem value="paper">{t("modes.paper")}</ToggleGroupItem>
            </ToggleGroup>
          )}
          {PARTIES.map((name) => {
            // May be undefined while the note names no such party; the inputs then show empty
            // texts.
            const party = contents[name];
            // The form holds a party as one value, so a change must carry its other fields along:
            // a new legalName keeps address and countryCode. The first entry for an absent party
            // starts from an empty message.
            const edit = (changes: object) =>
              change({ [name]: { ...(party ?? create(ConsignmentPartySchema)), ...changes } });
            return (
              <EditSection
                key={name}
                title={t(name)}
                summary={[joinFacts([party?.legalName, party?.address, format.country(party?.countryCode ?? "")])]}
                {...section(name)}
              >
                <NoteInput
                  label={t("legalName")}
                  containerClassName="sm:col-span-2"
                  errorText={errorOf(`${name}.legalName`)}
                  value={party?.legalName ?? ""}
                  onText={(legalName) => edit({ legalName })}
                />
                <AddressFields path={name} value={party} onChange={edit} errorOf={errorOf} />
              </EditSection>
            );
          })}
          {(["takeover", "delivery"] as const).map((name) => {
            const place = contents[name];
            // The takeover has more than an address: its section also holds the date and the error
            // about the route, and goes by the name "pickup".
            const isPickup = name === "takeover";
            // Stays empty for the delivery and for a takeover without a date, so no day is
            // formatted from an empty text.
            const day = isPickup && contents.takeoverDate ? format.date(contents.takeoverDate) : "";
            return (
              <EditSection
                key={name}
                title={t(name)}
                summary={[joinFacts([place?.address, format.country(place?.countryCode ?? ""), day])]}
                {...section(isPickup ? "pickup" : name)}
              >
                <AddressFields
                  path={name}
                  value={place}
                  onChange={(changes) =>
                    change({ [name]: { ...(place ?? create(ConsignmentPlaceSchema)), ...changes } })
                  }
                  errorOf={errorOf}
                />
                {isPickup && (
                  <DateField
                    size="sm"
                    label={t("takeoverDate")}
                    value={contents.takeoverDate}
                    error={errorOf("takeoverDate")}
                    onChange={(takeoverDate) => change({ takeoverDate })}
                  />
                )}
                {isPickup && errorOf("route") && (
                  <p role="alert" className="text-destructive text-sm sm:col-span-2">
                    {t("noRouteKind")}
                  </p>
                )}
              </EditSection>
            );
          })}
          {Object.entries(values.goods).map(([key, line], index) => (
            <EditSection
              key={key}
              title={t("goodsLine", { number: index + 1 })}
              summary={[line.description, format.goods(line)]}
              {...section(`goods-${index}`)}
            >
              <GoodsLineFields
                index={index}
                line={line}
                isUnitFixed={isUnitFixed(line)}
                onChange={(changes) => change({ goods: { ...values.goods, [key]: { ...line, ...changes } } })}
                errorOf={errorOf}
              />
            </EditSection>
          ))}
          {contents.goods.length === 0 && <p className="text-sm text-trovela-grey">{t("noGoods")}</p>}
          <EditSection
            title={t("transportCharges")}
            summary={[joinFacts([contents.transportCharges, contents.chargesPayer])]}
            {...section("payment")}
          >
            <NoteInput
              label={t("transportCharges")}
              errorText={errorOf("transportCharges")}
              value={contents.transportCharges}
              onText={(transportCharges) => change({ transportCharges })}
            />
            <NoteInput
              label={t("chargesPayer")}
              errorText={errorOf("chargesPayer")}
              value={contents.chargesPayer}
              onText={(chargesPayer) => change({ chargesPayer })}
            />
          </EditSection>
          <EditSection
            title={t("issued")}
            summary={[joinFacts([contents.issuePlace, contents.issueDate && format.date(contents.issueDate)])]}
            {...section("more")}
          >
            <NoteInput
              label={t("issuePlace")}
              errorText={errorOf("issuePlace")}
              value={contents.issuePlace}
              onText={(issuePlace) => change({ issuePlace })}
            />
            <DateField
              size="sm"
              label={t("issueDate")}
              value={contents.issueDate}
              error={errorOf("issueDate")}
              onChange={(issueDate) => change({ issueDate })}
            />
          </EditSection>
          <Label className="flex items-start gap-3 py-2 text-sm">
            <Checkbox
              checked={contents.ordinaryFreightConfirmed}
              aria-invalid={errorOf("ordinaryFreight") !== undefined}
              onCheckedChange={(ordinaryFreightConfirmed) => change({ ordinaryFreightConfirmed })}
            />
            <span>
              {t("ordinaryFreight")}
              {errorOf("ordinaryFreight") && <span className="block text-destructive">{t("required")}</span>}
            </span>
          </Label>
          {!isDraft && (
            <StandardTextarea
              ref={reasonField}
              label={t("amendReason")}
              helperText={t("amendNotice")}
              errorText={isReasonMissing ? t("required") : undefined}
              minRows={3}
              maxLength={MAX_REASON_LENGTH}
              value={reason}
              onChange={({ target }) => setReason(target.value)}
            />
          )}
        </fieldset>
        <div className="sticky -bottom-6 z-1 -mx-6 -mb-6 flex flex-col gap-3 border-t bg-white px-6 py-4">
          <ConsignmentFailure error={save.error} />
          <ConsignmentDialogFooter busy={isBusy}>
            <ConsignmentSubmitButton busy={isBusy}>{t("save")}</ConsignmentSubmitButton>
          </ConsignmentDialogFooter>
        </div>
      </form>
    </ConsignmentDialog>
  );
}
