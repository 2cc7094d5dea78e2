/*
 * Shows a contact with a logo or initial and buttons to call or mail. Missing details are empty
 * strings, and an empty phone or email simply leaves out its button.
 */
import { Mail, Phone } from "lucide-react";
import { DashboardLink, useRemotePicture } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { SafeImage } from "#ui/media";

type PodContactCardProps = {
  name: string;
  role: string;
  /**
   * Shown formatted, but the call link keeps only digits and plus signs: "+1 23-45" becomes
   * "+12345".
   */
  phone?: string;
  email?: string;
  logoUrl?: string;
};

/** Somebody who can be called from a stop. */
export function PodContactCard({ name, role, phone = "", email = "", logoUrl = "" }: PodContactCardProps) {
  const t = useTranslations("orderPodUpload");
  // Until there is a picture to show, the circle holds the first letter of the title instead.
  const logo = useRemotePicture(logoUrl);
  // Without a name the role becomes the title, and the line below then omits the role so that it
  // does not appear twice. This title also names the contact in the labels of both buttons.
  const title = name || role;
  const look = cn(buttonVariants({ variant: "outline", size: "icon" }), "size-10");
  return (
    <div className="flex items-center gap-3 text-sm">
      <span className="flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-full bg-trovela-creme font-semibold">
        {logo ? <SafeImage src={logo} alt="" className="size-full object-cover" /> : title.charAt(0).toUpperCase()}
      </span>
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{title}</p>
        <p className="text-trovela-grey">{joinFacts([name && role, phone && formatPhoneNumber(phone)])}</p>
      </div>
      {phone && (
        <DashboardLink
          href={`tel:${phone.replace(/[^+\d]/g, "")}`}
          aria-label={t("callAction", { name: title })}
          className={look}
        >
          <Phone aria-hidden="true" />
        </DashboardLink>
      )}
      {email && (
        <DashboardLink href={`mailto:${email}`} aria-label={t("emailAction", { name: title })} className={look}>
          <Mail aria-hidden="true" />
        </DashboardLink>
      )}
    </div>
  );
}
