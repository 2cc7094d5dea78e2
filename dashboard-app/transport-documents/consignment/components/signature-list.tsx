/*
 * Brings acceptances, inspection signatures and seals into one row shape and draws them in two
 * ways. The party list has one entry for each role in a fixed order and shows who is still
 * pending. The other list follows the given rows as they come, so a role may appear more than
 * once. Both print reservations through the same line component, which looks up the goods they
 * refer to. Neither keeps state, so the rows must be converted before they are passed in.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { Check, CircleDashed, Clock3, X } from "lucide-react";
import type { ReactNode } from "react";
import {
  type ConsignmentAcceptance,
  type ConsignmentGoodsLine,
  type ConsignmentInspectionSignature,
  ConsignmentPartyRole,
  type ConsignmentReservation,
  type ConsignmentSeal,
  ConsignmentSignatureDecision,
  ConsignmentSignatureMethod,
} from "#sdk/gen/documents/v1/consignments_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import { goodsLineLabel } from "../rules/goods-line";
import { acceptanceOfflineCaptureTime, reservationAcknowledgement } from "../rules/note-facts";
import { CONSIGNMENT_ROLE_ORDER, consignmentRoleKey } from "../rules/stage";
import { useConsignmentFormat } from "./use-consignment-format";

/** Who has said what to a note. */
export type SignatureRow = {
  role: ConsignmentPartyRole;
  /**
   * Kept as a flag so that the lists need not know the decision enum.
   */
  refused: boolean;
  /**
   * Empty where no person is to be named; the lists then leave out the name and its separator.
   */
  signerName: string;
  /**
   * The moment shown to readers, which the converters take from differently named fields.
   */
  at: Timestamp | undefined;
  method: ConsignmentSignatureMethod;
  sealed: boolean;
  /**
   * Within a row, line id and reason together form the React key, so no two may agree in both.
   */
  reservations: readonly ConsignmentReservation[];
};

const isRefusal = ({ decision }: { decision: ConsignmentSignatureDecision }) =>
  decision === ConsignmentSignatureDecision.REFUSE;

/**
 * A capture time recorded offline goes before acceptedAt, so the row shows when somebody signed
 * and not when it was accepted. The spread has to come first, as the named fields are meant to
 * override or add to it.
 */
export const signatureOfAcceptance = (acceptance: ConsignmentAcceptance): SignatureRow => ({
  ...acceptance,
  refused: isRefusal(acceptance),
  at: acceptanceOfflineCaptureTime(acceptance) ?? acceptance.acceptedAt,
  sealed: acceptance.evidenceSealed,
});

/**
 * Unlike an acceptance, this takes sealed unchanged from the signature through the spread.
 */
export const signatureOfInspection = (signature: ConsignmentInspectionSignature): SignatureRow => ({
  ...signature,
  refused: isRefusal(signature),
  at: signature.acceptedAt,
});

/**
 * The empty name is what keeps seals nameless: the list prints any signerName it gets, whatever
 * the variant. A seal carries no decision here, so it never counts as refused.
 */
export const signatureOfSeal = ({ role, method, sealedAt }: ConsignmentSeal): SignatureRow => ({
  role,
  method,
  at: sealedAt,
  refused: false,
  signerName: "",
  sealed: true,
  reservations: [],
});

/**
 * Translation keys under "method". A method without an entry gives undefined, and the row then
 * shows no method instead of an unknown key.
 */
const METHODS = {
  [ConsignmentSignatureMethod.ACCOUNT]: "account",
  [ConsignmentSignatureMethod.PHONE_CODE]: "phoneCode",
  [ConsignmentSignatureMethod.CARRIER_DEVICE]: "carrierDevice",
  [ConsignmentSignatureMethod.CARRIER_LINK]: "carrierLink",
  [ConsignmentSignatureMethod.CARRIER_LINK_DEVICE]: "carrierLinkDevice",
} as const;

type ListProps = { signatures: readonly SignatureRow[]; goods: readonly ConsignmentGoodsLine[] };

type PartySignaturesProps = ListProps & {
  /** The consignee has been sent a link. */
  consigneeByLink?: boolean;
  /**
   * Without it the consignee is still shown as signing by link, but there is no button to send the
   * link again.
   */
  onResendLink?: (() => void) | undefined;
  resending?: boolean;
};

/** The three parties in their order, signed or not. */
export function PartySignatures({
  signatures,
  goods,
  consigneeByLink = false,
  onResendLink,
  resending = false,
}: PartySignaturesProps) {
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  return (
    <ul className="flex flex-col gap-1.5 text-sm">
      {CONSIGNMENT_ROLE_ORDER.map((role) => {
        // Takes the first row of a role; later rows of the same role do not appear in this list,
        // so the order of signatures matters.
        const signature = signatures.find((other) => other.role === role);
        // Applies only until the consignee has signed; from then on the signature replaces the
        // hint and its button.
        const isByLink = !signature && consigneeByLink && role === ConsignmentPartyRole.CONSIGNEE;
        const Mark = !signature ? CircleDashed : signature.refused ? X : Check;
        const tone = !signature ? "text-trovela-grey" : signature.refused ? "text-destructive" : "text-green-text";
        // Missing parts drop out when joined. The empty string put in front makes the text start
        // with a separator after the role: a name "A" and a time "10:00" give " · A · 10:00".
        // Reservations are listed in this component only under a refusal.
        const who = signature
          ? [signature.signerName, time(signature.at), signature.refused && t("status.refused")]
          : [t(isByLink ? "signsByLink" : "pending")];
        return (
          <li key={role} className="flex gap-2">
            <Mark aria-hidden="true" className={cn("mt-0.5 size-4 shrink-0", tone)} />
            <div className="min-w-0 break-words">
              <b className="font-semibold">{t(consignmentRoleKey(role))}</b>
              {["", ...who.filter(Boolean)].join(" · ")}
              {isByLink && onResendLink && (
                <button
                  type="button"
                  disabled={resending}
                  onClick={onResendLink}
                  className="ms-2 inline-flex items-center gap-1 rounded-sm underline underline-offset-4 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
                >
                  {resending && <Spinner className="size-3" />}
                  {t("resendLink")}
                </button>
              )}
              {signature?.refused && signature.reservations.length > 0 && (
                <ul className="text-destructive">
                  {signature.reservations.map((reservation) => (
                    <li key={`${reservation.lineId}/${reservation.reason}`}>
                      <ReservationLine reservation={reservation} goods={goods} />
                    </li>
                  ))}
                </ul>
              )}
            </div>
          </li>
        );
      })}
    </ul>
  );
}

type SignatureListProps = ListProps & {
  /** "seals" names nobody. */
  variant: "public" | "seals";
  /** What the sender has signed, for the carrier's reservations. */
  sender?: SignatureRow | undefined;
};

/** Signatures for people outside, in the order in which they come. */
export function SignatureList({ signatures, goods, variant, sender }: SignatureListProps) {
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  return (
    <ul className="flex flex-col gap-4">
      {signatures.map((signature, index) => {
        // The heading keeps its first, empty part whatever follows, so the role is set off by a
        // separator. With no name and no refusal that part is alone, and no separator is printed.
        const { role, signerName, refused, sealed, method } = signature;
        // Looked up apart from the translation, so that t is called only when there is a key.
        const methodKey = method && METHODS[method];
        // A row that is not sealed gets a clock and a pending text, not an error. Mark and text
        // appear in the public variant only, as do reservations, which are listed there even if
        // the party did not refuse.
        const Seal = sealed ? Check : Clock3;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a role may sign twice; the list never changes its order.
          <li key={index} className="flex flex-col gap-0.5 text-sm">
            <p>
              <b className="font-semibold">{t(consignmentRoleKey(role))}</b>
              {["", signerName, refused && t("status.refused")].filter((text, at) => at === 0 || text).join(" · ")}
            </p>
            <p className="text-trovela-grey">
              {joinFacts([methodKey && t(`method.${methodKey}`), time(signature.at)])}
            </p>
            {variant === "public" && (
              <>
                <p className={cn("flex items-center gap-1.5", sealed ? "text-green-text" : "text-trovela-grey")}>
                  <Seal aria-hidden="true" className="size-4" />
                  {t(sealed ? "sealed" : "sealPending")}
                </p>
                {signature.reservations.length > 0 && (
                  <ul className="list-disc ps-5">
                    {signature.reservations.map((reservation) => (
                      <li key={`${reservation.lineId}/${reservation.reason}`}>
                        <ReservationLine
                          reservation={reservation}
                          goods={goods}
                          acknowledgement={
                            role === ConsignmentPartyRole.CARRIER
                              ? reservationAcknowledgement(sender, reservation)
                              : undefined
                          }
                        />
                      </li>
                    ))}
                  </ul>
                )}
              </>
            )}
          </li>
        );
      })}
    </ul>
  );
}

type ReservationLineProps = {
  reservation: ConsignmentReservation;
  goods: readonly ConsignmentGoodsLine[];
  /**
   * Given for the carrier's reservations only, by comparing them with the sender's row. When
   * undefined, nothing is said about it, which is not the same as "unacknowledged".
   */
  acknowledgement?: "acknowledged" | "unacknowledged" | undefined;
  /** The photos taken for it. */
  children?: ReactNode;
};

/** What a party objects to, and to which goods. */
export function ReservationLine({ reservation, goods, acknowledgement, children }: ReservationLineProps) {
  const t = useTranslations("consignments.handover");
  // If no label is found for the line, the reason stands alone without a colon. With the label
  // "Pallets" and the reason "wet", the text is "Pallets: wet".
  const label = goodsLineLabel(goods, reservation.lineId);
  return (
    <>
      {label && `${label}: `}
      {reservation.reason}
      {acknowledgement && (
        <>
          {" · "}
          <span className={acknowledgement === "acknowledged" ? "text-green-text" : "text-amber-text"}>
            {t(acknowledgement)}
          </span>
        </>
      )}
      {children}
    </>
  );
}
