/*
 * Introduces the setup of one account type and offers two ways on: into that type's registration
 * or straight to ordering. If the wanted type is not one with a setup here, general texts and the
 * personal picture stand in, and both buttons lead to `/order`.
 */
import { useDashboardRouter } from "#app/runtime";
import { accountTypeIllustration } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { AccountFrame } from "../components/account-frame";

const SET_UP_TYPES = ["business", "fleet", "driver"] as const;

/** Between signing up and setting up: says what comes next, and lets a private customer order at once. */
export function AccountTypePage({ type: wanted }: { type?: string | undefined }) {
  const t = useTranslations("accountType");
  const router = useDashboardRouter();
  // Searching the list, instead of trusting the string, narrows it to the three known types, from
  // which text keys and the path are built. "fleet" leads to `/onboarding/fleet`; "personal" or a
  // misspelt type gives undefined.
  const type = SET_UP_TYPES.find((known) => known === wanted);

  return (
    <AccountFrame>
      <img src={accountTypeIllustration(type ?? "personal")} alt="" width={64} height={64} />
      <div className="flex flex-col gap-2">
        <h1 className="font-semibold text-2xl">{type ? t(`setup.${type}`) : t("selectAccountType")}</h1>
        <p className="text-trovela-grey">{type ? t(`${type}.subtitle`) : t("modifyProfilesTip")}</p>
      </div>
      <div className="flex flex-col gap-3 sm:flex-row">
        <Button onClick={() => router.push(type ? `/onboarding/${type}` : "/order")}>{t("continue")}</Button>
        <Button variant="ghost" onClick={() => router.push("/order")}>
          {t("skipForNow")}
        </Button>
      </div>
      {type && <p className="text-sm text-trovela-grey">{t("modifyProfilesTip")}</p>}
    </AccountFrame>
  );
}
