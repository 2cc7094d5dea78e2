/*
 * Holds the state of a partner's connection and the actions that invite, disconnect and reconnect
 * him. Each action goes through `run`, which marks the hook busy, shows the account from the
 * answer, refreshes the directory's queries and reports failures. After a failure the account is
 * read once more, and the error notice goes away if the wanted state has been reached anyway. The
 * invitation link is kept only in local state, because it is built from a token in the answer.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { partnerInvitePath } from "#app/customers/partner-invites";
import { invalidateFleetCrmQueries } from "#app/fleet/partners";
import { connectedPartnerCarrier } from "#app/orders/carriers";
import { buildPlatformDashboardUrl } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { unlessSilent, useChange } from "#app/runtime/changes";
import { type CrmAccount, PartnerLinkStatus } from "#sdk/gen/crm/v1/crm_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  connectAccountPartner,
  createAccountPartnerInvite,
  disconnectAccountPartner,
  readAccountPartner,
} from "./account-partner";

const isConnected = (link: CrmAccount["partnerLink"]) => link?.state === PartnerLinkStatus.CONNECTED;

/**
 * Each value is the key of its error text and also tells `takeBackIfDone` which outcome was
 * wanted.
 */
type ActionFailure = "inviteFailed" | "disconnectFailed" | "connectFailed";

/** The link between a business partner and his own organization, and what the fleet does about it. */
export function useAccountPartner(
  organizationId: string,
  account: CrmAccount,
  onChanged: (account: CrmAccount) => void,
) {
  const t = useTranslations("fleetCrmManager.partner");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const accountId = account.id;
  // A local copy, so that an answer shows at once without waiting for the parent. The effect below
  // takes over whatever link the parent passes next.
  const [link, setLink] = useState(account.partnerLink);
  const [shareLink, setShareLink] = useState("");
  const [isBusy, setBusy] = useState(false);
  const stored = account.partnerLink;
  useEffect(() => setLink(stored), [stored]);
  // A link belongs to the partner for whom it was made.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another partner begins without one.
  useEffect(() => setShareLink(""), [accountId]);

  // Only its answer has the link. Another one takes its place.
  const { mutateAsync: makeLink } = useChange({ send: createAccountPartnerInvite, ifUnanswered: "again" });
  const { mutateAsync: endLink } = useChange({
    send: disconnectAccountPartner,
    // A disconnect whose answer was lost counts as done once the partner's link has no state left.
    ifUnanswered: (ended) => readAccountPartner(ended, (now) => !now?.state),
  });
  const { mutateAsync: connect } = useChange({
    send: connectAccountPartner,
    // Being connected is not enough: it has to be the organization that was asked for.
    ifUnanswered: (wanted) =>
      readAccountPartner(wanted, (now) => now?.partnerOrganizationId === wanted.partnerOrganizationId),
  });

  // An answer without an account clears the link shown here but does not reach the parent.
  function show({ account: now }: { account?: CrmAccount | undefined }): void {
    setLink(now?.partnerLink);
    if (now) onChanged(now);
  }

  /** The partner may have accepted meanwhile: then there is nothing to try again. */
  async function takeBackIfDone(failure: ActionFailure, notice: string): Promise<void> {
    // Accepts the account in whatever state it is. If this read fails too, the error notice simply
    // stays.
    const now = await readAccountPartner({ organizationId, accountId }, () => true).catch(() => undefined);
    if (!now) return;
    show(now);
    const held = now.account?.partnerLink;
    // A disconnect has succeeded if no link state is left; an invitation or a reconnection has if
    // the partner is connected.
    const isDone = failure === "disconnectFailed" ? !held?.state : isConnected(held);
    if (isDone) toast.dismiss(notice);
  }

  async function run<Answer extends { account?: CrmAccount | undefined }>(
    call: () => Promise<Answer>,
    failure: ActionFailure,
  ): Promise<Answer | undefined> {
    setBusy(true);
    try {
      const answer = await call();
      show(answer);
      // Awaited, so the hook stays busy until the refresh is through.
      await invalidateFleetCrmQueries(queryClient, organizationId);
      return answer;
    } catch (error) {
      // A reached limit gets its own text instead of the general one for the action.
      const isLimited = ConnectError.from(error).code === Code.ResourceExhausted;
      const notice = toast.error(t(isLimited ? "inviteLimit" : failure));
      await unlessSilent(error, takeBackIfDone(failure, notice));
      return undefined;
    } finally {
      setBusy(false);
    }
  }

  async function invite(): Promise<void> {
    const answer = await run(() => makeLink({ organizationId, accountId }), "inviteFailed");
    // Nothing to share: either the call failed and `run` has reported it, or the answer had no
    // token.
    if (!answer?.token) return;
    trackEvent("partner_invite_created");
    setShareLink(buildPlatformDashboardUrl(`/${locale}${partnerInvitePath(answer.token)}`));
  }

  // Derived from the local link, so it follows an answer at once.
  const partner = connectedPartnerCarrier({ partnerLink: link });

  async function disconnect(): Promise<void> {
    // With no connected partner there is just an invitation to withdraw. If the account turns out
    // to be connected by now, it is returned as the answer and `endLink` is not called.
    const answer = await run(async () => {
      // Whoever has taken up his invitation meanwhile stays connected, and is shown here.
      const joined = !partner && (await readAccountPartner({ organizationId, accountId }, isConnected));
      return joined || endLink({ organizationId, accountId });
    }, "disconnectFailed");
    if (!answer) return;
    setShareLink("");
    // He accepted in the meantime, so nothing was ended and no success is announced.
    if (isConnected(answer.account?.partnerLink)) return;
    // `partner` still has its value from before the call, so it tells a withdrawn invitation from
    // an ended connection.
    if (!partner) {
      toast.success(t("withdrawn"));
      return;
    }
    trackEvent("partner_disconnected");
    // The undo needs the organization's id from before the disconnect, as the link shown by then
    // no longer has it.
    const reconnect = () => {
      const request = { organizationId, accountId, partnerOrganizationId: partner.organizationId };
      return run(() => connect(request), "connectFailed");
    };
    toast.success(t("disconnected", { partner: partner.name }), {
      actionProps: { children: t("undo"), onClick: reconnect },
    });
  }

  const isInvited = link?.state === PartnerLinkStatus.INVITED;
  // Only an open invitation has an expiry to show.
  const expiresAt = isInvited && link.inviteExpiresAt ? timestampDate(link.inviteExpiresAt) : undefined;
  return { partner, isInvited, expiresAt, shareLink, isBusy, invite, disconnect };
}
