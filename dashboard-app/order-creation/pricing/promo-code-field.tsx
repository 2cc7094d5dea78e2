/*
 * Shows a button with the typed code, or an invitation to add one, that opens a dialog with the
 * input. The code lives with the caller: each change goes out through onChange and comes back as
 * value, so the button at the foot has nothing to submit and just closes the dialog. Whether the
 * dialog is open is the one state kept here.
 */
import { Ticket } from "lucide-react";
import { useId, useState } from "react";
import { buildPublicSiteUrl } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Input } from "#ui/foundation";
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle, DialogTrigger } from "#ui/overlays";
import { useVoucherRejectionText } from "../data/use-voucher-rejection-text";
import type { VoucherRejection } from "../rules/voucher-rejection";

type PromoCodeFieldProps = {
  value: string;
  onChange: (code: string) => void;
  /**
   * While this is undefined, aria-invalid and aria-describedby are left out as well, so the input
   * does not point to a message that is not on the page.
   */
  rejection?: VoucherRejection | undefined;
  disabled?: boolean;
};

/** A promo code. It counts through the price, which follows every letter. */
export function PromoCodeField({ value, onChange, rejection, disabled = false }: PromoCodeFieldProps) {
  const t = useTranslations("dashboardOrderConfirm");
  const tOffer = useTranslations("voucherOffers");
  const locale = useLocale();
  const rejectionText = useVoucherRejectionText();
  // Held here rather than in the dialog, because Enter in the input and the button at the foot
  // have to close it, too.
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  // Built on useId, so that two of these fields on one page would each refer to their own message.
  const messageId = `${id}-message`;
  return (
    <Dialog open={isOpen} onOpenChange={setOpen}>
      <DialogTrigger
        disabled={disabled}
        className={cn(buttonVariants({ variant: "outline", size: "chat" }), "max-w-60")}
      >
        <Ticket aria-hidden="true" />
        <span className="truncate">{value.trim() || t("promoCodeAdd")}</span>
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t("promoCode")}</DialogTitle>
        </DialogHeader>
        <div className="flex flex-col gap-2">
          <Input
            id={id}
            aria-label={t("promoCode")}
            value={value}
            placeholder={t("promoCodePlaceholder")}
            autoComplete="off"
            spellCheck={false}
            disabled={disabled}
            aria-invalid={rejection ? true : undefined}
            aria-describedby={rejection ? messageId : undefined}
            onChange={({ target }) => onChange(target.value)}
            onKeyDown={(event) => {
              if (event.key !== "Enter") return;
              // Keeps Enter from submitting a form that the input may belong to.
              event.preventDefault();
              // Closing loses nothing, as the last letter has already gone out through onChange.
              setOpen(false);
            }}
          />
          {rejection && (
            <p id={messageId} role="alert" className="text-destructive text-sm">
              {rejectionText(rejection)}
            </p>
          )}
          <a
            href={buildPublicSiteUrl(locale, "/offer-conditions")}
            target="_blank"
            rel="noopener noreferrer"
            className="self-start text-sm text-trovela-blue underline underline-offset-2"
          >
            {tOffer("conditions")}
          </a>
        </div>
        <DialogFooter>
          <Button size="sm" onClick={() => setOpen(false)}>
            {t("promoCodeApply")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
