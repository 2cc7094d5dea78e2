/*
 * Creates and finds the links through which people without an account reach a consignment note. A
 * link lives in the store's general key-value map under a prefix and its own token, so whoever
 * holds the token finds it directly, while listing the links of a note means going through the
 * map. Its purpose sets both its lifetime and the page it opens. The key printed on a version is
 * separate from the links: it is computed from the version and stored nowhere.
 */
import { createHash, randomBytes, randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type Consignment,
  type ConsignmentAccessGrant,
  ConsignmentAccessGrantSchema,
  ConsignmentPartyRole,
  type ConsignmentRevision,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Backend } from "../backend";
import { phoneAt } from "./stop-phones";

const DAY_MS = 86_400_000;
const LIFETIME_MS = { sign: 14 * DAY_MS, read: 30 * DAY_MS, inspect: 7 * DAY_MS };

/** A link that leads to a note, kept under its secret. */
export type NoteLink = {
  token: string;
  inviteId: string;
  consignmentId: string;
  purpose: keyof typeof LIFETIME_MS;
  role: ConsignmentPartyRole;
  phone: string;
  partyCopy: boolean;
  /** What a copy shows, should there be newer versions. */
  revisionId: string;
  /**
   * An ISO string, fixed when the link is made.
   */
  expiresAt: string;
  /**
   * A revoked link keeps its entry; linksOf passes over it.
   */
  revoked?: boolean;
};

const KEY = "consignment-link/";

export const maskPhone = (phone: string) => `•••• ${phone.slice(-4)}`;

/**
 * Expired links are still in the list, since only revocation is looked at.
 */
export function linksOf({ store }: Pick<Backend, "store">, consignmentId: string): NoteLink[] {
  return [...store.values]
    .filter(([key]) => key.startsWith(KEY))
    .map(([, link]) => link as NoteLink)
    .filter((link) => link.consignmentId === consignmentId && !link.revoked);
}

/**
 * Returns the link whatever its expiry or revocation says, so a caller that needs a live one has
 * to check both.
 */
export const findLink = ({ store }: Pick<Backend, "store">, token: string) =>
  store.values.get(KEY + token) as NoteLink | undefined;

type LinkWish = Pick<NoteLink, "purpose"> & Partial<Pick<NoteLink, "role" | "phone" | "partyCopy">>;

export function createLink({ store, clock, origin }: Backend, note: Consignment, wish: LinkWish) {
  const token = randomBytes(32).toString("base64url");
  // The wish overrides the defaults above it, but not the token, ids and expiry below it.
  const link: NoteLink = {
    role: ConsignmentPartyRole.UNSPECIFIED,
    phone: "",
    partyCopy: false,
    ...wish,
    token,
    inviteId: randomUUID(),
    consignmentId: note.id,
    revisionId: note.currentRevision?.id ?? "",
    expiresAt: new Date(clock.now().getTime() + LIFETIME_MS[wish.purpose]).toISOString(),
  };
  store.values.set(KEY + token, link);
  const page = wish.purpose === "inspect" ? "inspect" : "sign";
  // What follows the "#" is not sent to the server when a browser opens the page, so the page
  // itself has to pass the token on.
  return { link, url: `${origin}/${note.currentRevision?.contents?.locale || "de"}/cmr/${page}#${token}` };
}

/** The phone of the person at the stop where a party stands. */
export function partyPhone(backend: Backend, note: Consignment, role: ConsignmentPartyRole): string {
  // Every role but the consignee is looked up at the pickup.
  const { pickupWaypointId = "", deliveryWaypointId = "" } = note.currentRevision?.contents ?? {};
  const isConsignee = role === ConsignmentPartyRole.CONSIGNEE;
  return phoneAt(backend, note.orderId, isConsignee ? deliveryWaypointId : pickupWaypointId);
}

/**
 * Describes a link without giving away its token or the full phone number.
 */
export const grantOf = ({ inviteId, role, purpose, partyCopy, phone, expiresAt }: NoteLink): ConsignmentAccessGrant =>
  create(ConsignmentAccessGrantSchema, {
    inviteId,
    role,
    readOnly: purpose === "read",
    partyCopy,
    maskedPhone: maskPhone(phone),
    expiresAt: timestampFromDate(new Date(expiresAt)),
  });

/** What is printed on a version, so that anybody can ask whether it is genuine. */
export const verificationKey = ({ id, sha256 }: Pick<ConsignmentRevision, "id" | "sha256">): string =>
  createHash("sha256").update(`consignment/${id}/${sha256}`).digest("base64url");
