/*
 * Shows the arrival link of a booking in a dialog, to copy, to send by WhatsApp or to scan as a QR
 * code. A link that is already known appears at once; otherwise it is requested when the content
 * mounts, with a spinner until the answer comes and a retry if it fails. The parent owns the open
 * state through `booking`, so `onClose` has to clear it for the dialog to close.
 */
import { Check, Copy, QrCode as QrCodeIcon } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { formatOrderReference } from "#app/orders";
import type { ArrivalLinks } from "#app/orders/facilities";
import { useDashboardPlatform } from "#app/runtime";
import type { FacilityBooking } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import { QrCode, WhatsAppIcon } from "#ui/media";
import { Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";

type ArrivalLinkDialogProps = { booking: FacilityBooking | undefined; links: ArrivalLinks; onClose: () => void };

const QR_CODE_PX = 192;

/** The link by which a driver reports at the gate. */
export function ArrivalLinkDialog({ booking, links, onClose }: ArrivalLinkDialogProps) {
  // The key gives each booking a fresh `ArrivalLink`. Without it, a switch from one booking to
  // another would keep the first one's link on screen.
  return (
    <Dialog open={booking !== undefined} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent>{booking && <ArrivalLink key={booking.id} booking={booking} links={links} />}</DialogContent>
    </Dialog>
  );
}

function ArrivalLink({ booking, links }: { booking: FacilityBooking; links: ArrivalLinks }) {
  const t = useTranslations("facilityOperations");
  const { clipboard, openExternal } = useDashboardPlatform();
  // The function form looks the link up once, on mount, and not on each render.
  const [link, setLink] = useState(() => links.known(booking));
  // This is not reset on a retry: the failure message stays until a link arrives, and the link
  // wins because the markup asks for it first.
  const [hasFailed, setFailed] = useState(false);
  const [isCopied, setCopied] = useState(false);
  const [showsQr, setShowsQr] = useState(false);
  const reference = formatOrderReference(booking.orderReference || booking.orderId);

  const request = () => links.request(booking).then(setLink, () => setFailed(true));
  // The effect event lets the effect call the current `request` without depending on it. As
  // `request` is a new function on each render, listing it would send the request again and again.
  const begin = useEffectEvent(request);
  const isKnown = link !== undefined;
  useEffect(() => {
    if (!isKnown) begin();
  }, [isKnown]);

  // A refused clipboard leaves the button as it was; the link can still be selected in the field,
  // which marks all its text on focus.
  const copy = (text: string) =>
    clipboard.writeText(text).then(
      () => setCopied(true),
      () => {},
    );
  // `searchParams` encodes the message, so the link inside it, with its own slashes and question
  // marks, arrives as part of the text.
  function share(text: string): void {
    const url = new URL("https://wa.me/");
    url.searchParams.set("text", t("whatsappMessage", { reference, link: text }));
    openExternal(url).catch(() => {});
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>
          {t("arrivalLinkTitle")} {reference}
        </DialogTitle>
      </DialogHeader>
      {link ? (
        <div className="flex flex-col gap-4">
          <Input
            readOnly
            aria-label={t("arrivalLinkTitle")}
            size="sm"
            value={link}
            onFocus={({ target }) => target.select()}
          />
          <div className="flex flex-wrap gap-2">
            <Button size="chat" onClick={() => copy(link)}>
              {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
              {t(isCopied ? "linkCopied" : "copyLink")}
            </Button>
            <Button variant="outline" size="chat" onClick={() => share(link)}>
              <WhatsAppIcon aria-hidden="true" />
              {t("whatsapp")}
            </Button>
            <Button variant="outline" size="chat" aria-pressed={showsQr} onClick={() => setShowsQr(!showsQr)}>
              <QrCodeIcon aria-hidden="true" />
              {t("showQr")}
            </Button>
          </div>
          {showsQr && <QrCode value={link} sizePx={QR_CODE_PX} label={t("arrivalLinkTitle")} />}
        </div>
      ) : hasFailed ? (
        // The link is only in the answer. Where that got lost, the same one comes with the next.
        <LoadFailure inline message={t("arrivalLinkFailed")} onRetry={request} />
      ) : (
        <Spinner className="size-5" />
      )}
    </>
  );
}
