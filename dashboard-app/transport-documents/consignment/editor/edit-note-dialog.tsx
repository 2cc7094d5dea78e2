import { clone, create } from "@bufbuild/protobuf";
import { useMutation } from "@tanstack/react-query";
import { type FormEvent, useRef, useState } from "react";
import { findMissingConsignmentFields } from "#sdk/consignments";
import {
  type Consignment,
  type ConsignmentContents,
  ConsignmentContentsSchema,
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
import { useConsignmentRequestIds } from "../data/request-ids";
import { editSectionOf } from "../rules/edit-sections";
import { EditSection } from "./edit-section";
import { GoodsLineFields } from "./goods-line-fields";
import { AddressFields, type FieldErrors, NoteInput } from "./note-fields";

export const MAX_REASON_LENGTH = 2000;

const PARTIES = ["sender", "carrier", "consignee"] as const;

type EditNoteDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  order: Order;
  /** Begins by saying what the note lacks. */
  showMissing: boolean;
  onClose: () => void;
  onSaved: () => unknown;
  onFailed: (error: unknown) => unknown;
};

/** Changes what a note says. Once it is issued, that makes a new version, with a reason. */
export function EditNoteDialog({ client, note, order, showMissing, onClose, ...on }: EditNoteDialogProps) {
  const t = useTranslations("consignments");
  const format = useConsignmentFormat();
  const send = useConsignmentRequestIds();
  const stored = note.currentRevision?.contents;
  const [contents, setContents] = useState(() =>
    stored ? clone(ConsignmentContentsSchema, stored) : create(ConsignmentContentsSchema),
  );
  // Belongs to these contents: a newer note must not be written over with them.
  const [version] = useState(note.version);
  const unreadable = useRef(new Set<string>());
  const [mode, setMode] = useState(note.mode);
  const [reason, setReason] = useState("");
  const [isReasonMissing, setReasonMissing] = useState(false);
  const reasonField = useRef<HTMLTextAreaElement>(null);
  const [hints, setHints] = useState(showMissing);
  const missing = findMissingConsignmentFields(contents);
  const [open, setOpen] = useState(() => new Set(showMissing ? missing.map(editSectionOf) : []));
  const isDraft = note.state === ConsignmentStatus.DRAFT;
  const form = useRef<HTMLFormElement>(null);
  const [hasChanges, setHasChanges] = useState(false);

  const save = useMutation({
    mutationFn: () => {
      const request = {
        consignmentId: note.id,
        orderId: note.orderId,
        expectedVersion: version,
        mode,
        contents,
        amendmentReason: isDraft ? "" : reason.trim(),
      };
      return send("save", request, (named) => client.saveConsignment(named));
    },
    onSuccess: on.onSaved,
    onError: on.onFailed,
    meta: { silent: true },
  });

  const change = (changes: Partial<ConsignmentContents>) => {
    setHasChanges(true);
    setContents((known) => ({ ...known, ...changes }));
  };
  const errorOf: FieldErrors = (path) => (hints && missing.includes(path) ? t("required") : undefined);
  const section = (name: string) => ({
    isOpen: open.has(name),
    onOpen: () => setOpen((known) => new Set([...known, name])),
  });
  const changeLine = (index: number, changes: Partial<ConsignmentGoodsLine>) =>
    setContents((known) => ({
      ...known,
      goods: known.goods.map((line, at) => (at === index ? { ...line, ...changes } : line)),
    }));
  const isUnitFixed = ({ lineId }: ConsignmentGoodsLine) =>
    order.shipmentDetails?.lines.some((line) => line.lineId === lineId && line.unitCode !== "") ?? false;

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (unreadable.current.size > 0) {
      event.currentTarget.querySelector<HTMLElement>("[aria-invalid=true]")?.focus();
      return;
    }
    if (!isDraft) {
      setReasonMissing(!reason.trim());
      // Drafts may wait for what is missing; what people sign has to be whole.
      if (missing.length > 0) {
        setHints(true);
        setOpen((known) => new Set([...known, ...missing.map(editSectionOf)]));
        return;
      }
      if (!reason.trim()) {
        reasonField.current?.focus();
        return;
      }
    }
    save.mutate();
  }

  return (
    <ConsignmentDialog
      wide
      title={t("editTitle")}
      busy={save.isPending}
      isChanged={hasChanges}
      onClose={onClose}
      initialFocus={() => form.current?.querySelector<HTMLElement>("[aria-invalid=true]") ?? true}
    >
      <form
        ref={form}
        noValidate
        onSubmit={submit}
        onChange={() => setHasChanges(true)}
        className="flex flex-col gap-4"
      >
        {hints && missing.length > 0 && (
          <p role="status" className="rounded-lg bg-amber-bg px-4 py-3 text-amber-text text-sm">
            {t("missing", { count: missing.length })}
          </p>
        )}
        <fieldset disabled={save.isPending} className="flex min-w-0 flex-col gap-3">
          {isDraft && (
            <ToggleGroup
              aria-label={t("modes.label")}
              value={mode === ConsignmentFormat.PAPER ? "paper" : "electronic"}
              onValueChange={(next) =>
                next && setMode(next === "paper" ? ConsignmentFormat.PAPER : ConsignmentFormat.ELECTRONIC)
              }
            >
              <ToggleGroupItem value="electronic">{t("modes.electronic")}</ToggleGroupItem>
              <ToggleGroupItem value="paper">{t("modes.paper")}</ToggleGroupItem>
            </ToggleGroup>
          )}
          {PARTIES.map((name) => {
            const party = contents[name];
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
            const isPickup = name === "takeover";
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
          {contents.goods.map((line, index) => (
            <EditSection
              key={line.lineId || index}
              title={t("goodsLine", { number: index + 1 })}
              summary={[line.description, format.goods(line)]}
              {...section(`goods-${index}`)}
            >
              <GoodsLineFields
                index={index}
                line={line}
                isUnitFixed={isUnitFixed(line)}
                onChange={(changes) => changeLine(index, changes)}
                onReadable={(name, isReadable) => {
                  if (isReadable) unreadable.current.delete(`${index}.${name}`);
                  else unreadable.current.add(`${index}.${name}`);
                }}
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
          <ConsignmentDialogFooter busy={save.isPending}>
            <ConsignmentSubmitButton busy={save.isPending}>{t("save")}</ConsignmentSubmitButton>
          </ConsignmentDialogFooter>
        </div>
      </form>
    </ConsignmentDialog>
  );
}
