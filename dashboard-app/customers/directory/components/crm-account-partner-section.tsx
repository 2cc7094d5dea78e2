/*
 * Shows how an account stands with its partner organization, in one of three forms: connected,
 * invited or neither. The hook holds the link and carries out inviting and disconnecting, and this
 * section only picks the texts and buttons that fit. While there is a link to share and no partner
 * yet, a second row offers it by WhatsApp, by email or for copying, and records which way was
 * used.
 */
import { Check, Copy, Mail } from "lucide-react";
import { useEffect, useState } from "react";
import { dateFormats, useActiveOrganization, useDashboardPlatform, useRemotePicture } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, buttonVariants, Spinner } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials, WhatsAppIcon } from "#ui/media";
import { nextFocusRef } from "#ui/overlays";
import { useAccountPartner } from "../data/use-account-partner";

type CrmAccountPartnerSectionProps = {
  organizationId: string;
  account: CrmAccount;
  /** Hears of the account as it is after each change of its link. */
  onChanged: (account: CrmAccount) => void;
};

/** Whether a business partner gets the fleet's orders in his own dispatch, and the way to invite him there. */
export function CrmAccountPartnerSection({ organizationId, account, onChanged }: CrmAccountPartnerSectionProps) {
  const t = useTranslations("fleetCrmManager.partner");
  const locale = useLocale();
  const link = useAccountPartner(organizationId, account, onChanged);
  // The partner decides first: once there is one, the invitation's date, buttons and share row are
  // no longer drawn, even if a share link is still held. Withdrawing an invitation and
  // disconnecting a partner are the same call.
  const { partner, isInvited, expiresAt, shareLink, isBusy } = link;
  // An empty logo is turned into null, so it is treated like a missing one and not as an address
  // to load.
  const logo = useRemotePicture(partner?.logo || null);
  // Stays undefined without an expiry date, and the text then says that the account is not
  // connected.
  const until = expiresAt && dateFormats(locale).date(expiresAt);
  // Shared by all buttons of the section, so while one change is under way none of them can start
  // another. The const assertion keeps the literal types that the button's props ask for.
  const action = { type: "button", variant: "outline", size: "chat", disabled: isBusy } as const;
  return (
    <section
      ref={nextFocusRef}
      aria-label={t("title")}
      className="flex flex-col gap-3 border-trovela-creme border-t pt-5 text-sm"
    >
      {partner ? (
        <div className="flex items-center gap-3">
          <Avatar className="size-10">
            <AvatarImage src={logo} alt="" />
            <AvatarFallback>{initials(partner.name)}</AvatarFallback>
          </Avatar>
          <div className="min-w-0 flex-1">
            <p className="flex items-center gap-2">
              <span className="truncate font-semibold">{partner.name}</span>
              <Badge variant="success">{t("connected")}</Badge>
            </p>
            <p className="truncate text-trovela-grey">{partner.slug ? `@${partner.slug}` : t("connectedHint")}</p>
          </div>
          <Button {...action} onClick={link.disconnect}>
            {isBusy && <Spinner className="size-4" />}
            {t("disconnect")}
          </Button>
        </div>
      ) : (
        <div className="flex flex-wrap items-center gap-2">
          <div className="min-w-40 flex-1">
            <h3 className="font-semibold">{t("title")}</h3>
            <p className="text-trovela-grey">{until ? t("invitedUntil", { date: until }) : t("notConnected")}</p>
          </div>
          {isInvited && (
            <Button {...action} variant="ghost" onClick={link.disconnect}>
              {t("withdraw")}
            </Button>
          )}
          <Button {...action} onClick={link.invite}>
            {isBusy && <Spinner className="size-4" />}
            {t(isInvited ? "newLink" : "invite")}
          </Button>
        </div>
      )}
      {shareLink && !partner && <ShareRow url={shareLink} />}
    </section>
  );
}

/** The ways in which an invitation reaches the partner. */
function ShareRow({ url }: { url: string }) {
  const t = useTranslations("fleetCrmManager.partner");
  const { clipboard } = useDashboardPlatform();
  // Empty until the active organization has loaded, so the share text can for a moment lack the
  // fleet's name.
  const fleet = useActiveOrganization().data?.name ?? "";
  const [isCopied, setCopied] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new link has not been copied.
  useEffect(() => setCopied(false), [url]);
  // Escaped after the link has been filled in. Otherwise an "&" or "#" in the link or the fleet's
  // name would end the text early in the WhatsApp and mail addresses. Spaces become "%20", which
  // mail programs read correctly, unlike "+".
  const text = encodeURIComponent(t("shareText", { fleet, url }));
  const subject = encodeURIComponent(t("shareSubject", { fleet }));
  // For WhatsApp and email this counts the click, as nothing tells whether a message was sent.
  // Copying is counted only once the clipboard has taken the link.
  const shared = (channel: "copy" | "whatsapp" | "email") => trackEvent("partner_invite_shared", { channel });
  const look = buttonVariants({ variant: "outline", size: "chat" });

  // Waits for the clipboard before claiming success, since a browser may refuse the write. A
  // refusal also takes back the mark of an earlier copy, so the button does not say "copied" about
  // an attempt that failed.
  async function copy(): Promise<void> {
    try {
      await clipboard.writeText(url);
      setCopied(true);
      shared("copy");
    } catch {
      setCopied(false);
    }
  }

  return (
    <div className="flex flex-wrap gap-2">
      <a
        href={`https://wa.me/?text=${text}`}
        target="_blank"
        rel="noreferrer"
        className={look}
        onClick={() => shared("whatsapp")}
      >
        <WhatsAppIcon aria-hidden="true" />
        {t("whatsapp")}
      </a>
      <a href={`mailto:?subject=${subject}&body=${text}`} className={look} onClick={() => shared("email")}>
        <Mail aria-hidden="true" />
        {t("email")}
      </a>
      <Button type="button" variant="outline" size="chat" onClick={copy}>
        {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
        {t(isCopied ? "copied" : "copy")}
      </Button>
    </div>
  );
}
