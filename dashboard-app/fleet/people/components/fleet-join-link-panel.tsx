/*
 * Offers a fleet's join link as a WhatsApp message, a QR code or a copy, next to an optional form
 * for phone invitations and an optional reset. The url from `useJoinLink` drives it all except
 * that form: until there is one, the buttons that need it are disabled. `useResetJoinLink` gets
 * the same organization and locale, and a successful reset also clears the mark that says the link
 * was copied.
 */
import { Check, Copy, Ellipsis, QrCode as QrCodeIcon, Smartphone } from "lucide-react";
import { useState } from "react";
import { hasFailedToLoad, useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { QrCode, WhatsAppIcon } from "#ui/media";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useJoinLink, useResetJoinLink } from "../data/use-join-link";
import { JoinLinkChannelRow } from "./join-link-channel-row";
import { PhoneInviteForm } from "./phone-invite-form";

const QR_CODE_PIXELS = 192;

export type FleetJoinLinkPanelProps = {
  organizationId: string;
  fleetName: string;
  /**
   * Goes to the link and to the phone form. The panel's own texts come from `useTranslations`
   * instead.
   */
  locale: "de" | "en";
  /** Offers to send an invitation to a mobile number. */
  showSms?: boolean;
  /**
   * Off unless the caller asks for it; without it the menu is not rendered at all.
   */
  allowReset?: boolean;
  /**
   * Handed to the phone form alone. Copying the link, opening WhatsApp or showing the code does
   * not call it.
   */
  onInvited?: () => void;
};

/** The ways to hand a fleet's join link to its drivers. */
export function FleetJoinLinkPanel({
  organizationId,
  fleetName,
  locale,
  showSms = true,
  allowReset = false,
  onInvited,
}: FleetJoinLinkPanelProps) {
  const t = useTranslations("fleetJoinLink");
  const { clipboard } = useDashboardPlatform();
  const link = useJoinLink({ organizationId, locale });
  // Undefined until a link has been loaded.
  const { data: url } = link;
  const reset = useResetJoinLink({ organizationId, locale });
  // Has no timer: once set, it stays until a later copy fails or the link is reset.
  const [isCopied, setCopied] = useState(false);
  // Holds only the wish to see the code, which is drawn when there is a url as well.
  const [showsQrCode, setShowsQrCode] = useState(false);

  async function copy(): Promise<void> {
    // The button is disabled without a url, but the type still allows undefined, which `writeText`
    // must not get.
    if (!url) return;
    // Browsers may refuse access to the clipboard. The second handler turns that rejection into
    // false, so the button shows "copied" only after a real success and goes back to "copy" when a
    // later attempt fails.
    const isWritten = await clipboard.writeText(url).then(
      () => true,
      () => false,
    );
    setCopied(isWritten);
  }

  function renew(): void {
    reset.mutate(undefined, {
      onSuccess: () => {
        // The mark spoke of the link before the reset, so the button has to offer copying again.
        setCopied(false);
        toast.success(t("linkReset"));
      },
      onError: () => toast.error(t("linkUnavailable")),
    });
  }

  // `URLSearchParams` encodes the WhatsApp text, so that the url and special characters stay
  // within one parameter: "A & B" becomes "A+%26+B". While there is no url, a disabled button
  // takes the place of the anchor, because an anchor has no disabled state. A failed load swaps
  // the copy button and its hint for an alert; the reset menu stays in its place but needs a url
  // to open.
  return (
    <div className="flex flex-col gap-3">
      <ul className="flex flex-col divide-y divide-trovela-creme rounded-xl border border-trovela-creme">
        <JoinLinkChannelRow
          icon={<WhatsAppIcon className="size-5 text-green-text" />}
          title={t("whatsappTitle")}
          description={t("whatsappDescription")}
          action={
            url ? (
              <a
                href={`https://wa.me/?${new URLSearchParams({ text: t("whatsappText", { fleet: fleetName, url }) })}`}
                target="_blank"
                rel="noopener noreferrer"
                className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
              >
                {t("whatsapp")}
              </a>
            ) : (
              <Button variant="outline" size="chat" disabled>
                {t("whatsapp")}
              </Button>
            )
          }
        />
        {showSms && (
          <JoinLinkChannelRow
            icon={<Smartphone className="size-5" />}
            title={t("phoneTitle")}
            description={t("phoneDescription")}
          >
            <PhoneInviteForm locale={locale} onInvited={onInvited} />
          </JoinLinkChannelRow>
        )}
        <JoinLinkChannelRow
          icon={<QrCodeIcon className="size-5" />}
          title={t("qrTitle")}
          description={t("qrDescription")}
          action={
            <Button
              variant="outline"
              size="chat"
              aria-pressed={showsQrCode}
              disabled={!url}
              onClick={() => setShowsQrCode((shows) => !shows)}
            >
              {t(showsQrCode ? "qrHide" : "qrShow")}
            </Button>
          }
        >
          {showsQrCode && url && (
            <div className="self-center bg-white p-2">
              <QrCode value={url} sizePx={QR_CODE_PIXELS} label={t("qrTitle")} />
            </div>
          )}
        </JoinLinkChannelRow>
      </ul>
      <div className="flex items-center gap-3 text-sm">
        {hasFailedToLoad(link) ? (
          <p role="alert" className="flex-1 text-destructive">
            {t("linkUnavailable")}
          </p>
        ) : (
          <>
            <Button variant="secondary" size="chat" disabled={!url} onClick={copy}>
              {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
              {t(isCopied ? "copied" : "copy")}
            </Button>
            <span className="flex-1 text-trovela-grey">{t("copyHint")}</span>
          </>
        )}
        {allowReset && (
          <DropdownMenu>
            <DropdownMenuTrigger
              render={<Button variant="ghost" size="icon" className="size-9" />}
              aria-label={t("more")}
              disabled={!url || reset.isPending}
            >
              <Ellipsis aria-hidden="true" />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              <DropdownMenuItem onClick={renew}>{t("resetLink")}</DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </div>
    </div>
  );
}
