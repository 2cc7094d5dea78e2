import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants } from "#ui/foundation";
import { type DriverJoinRequest, joinRequestStatusKey } from "../data/join-requests";
import { DetailBack } from "./notification-detail";

type JoinRequestDetailProps = { request: DriverJoinRequest; title: string; onBack: (() => void) | undefined };

/** A driver who looks for a fleet, and the way to make him an offer. */
export function JoinRequestDetail({ request, title, onBack }: JoinRequestDetailProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const tScreen = useTranslations("inboxScreen.request");
  const { profile, screening } = request;
  const status = t(`status.${joinRequestStatusKey(request)}`);
  const classes = screening?.licenseClasses ?? [];
  const facts = [
    profile.preferredCity || profile.city || t("localityUnknown"),
    classes.length > 0 ? t("licenseClasses", { classes: classes.join(", ") }) : t("licenseMissing"),
    t(screening?.trainingCompleted ? "trainingComplete" : "trainingIncomplete"),
  ];
  return (
    <div className="flex h-full flex-col bg-white">
      <DetailBack title={title} subtitle={status} onBack={onBack} />
      <article className="mx-auto flex w-full max-w-140 flex-col gap-4 p-6 lg:pt-16">
        <div>
          <h2 className="font-semibold text-lg">{title}</h2>
          <p className="text-sm text-trovela-grey">{status}</p>
        </div>
        <ul className="flex flex-col gap-1">
          {facts.map((fact) => (
            <li key={fact}>{fact}</li>
          ))}
        </ul>
        <DashboardLink href="/fleet/drivers?tab=requests" className={`${buttonVariants({ size: "chat" })} self-start`}>
          {tScreen("open")}
        </DashboardLink>
      </article>
    </div>
  );
}
