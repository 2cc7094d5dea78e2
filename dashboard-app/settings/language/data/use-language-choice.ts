import { useRef, useState } from "react";
import { useDashboardLocation, useDashboardRouter, useSession } from "#app/runtime";
import { useUserProfileChange } from "#app/session/user";
import type { Locale } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

/** The language of the dashboard. A new one is shown at once, stored with the user, and then spoken by the open page. */
export function useLanguageChoice() {
  const t = useTranslations("settingsPage.toast");
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const userId = useSession().data?.user.id;
  const { mutateAsync: save } = useUserProfileChange();
  const [chosen, setChosen] = useState<Locale | null>(null);
  // A second choice can come before the first has been rendered.
  const isSaving = useRef(false);

  async function choose(next: Locale): Promise<void> {
    if (next === locale || isSaving.current) return;
    if (!userId) {
      console.warn("No user found during language save");
      return;
    }
    isSaving.current = true;
    setChosen(next);
    try {
      await save({ language: next });
      // By now, another page may be open.
      const { pathname, search } = window.location;
      await router.replace(pathname + search, { locale: next, reloadDocument: true });
    } catch (error) {
      console.error("Error updating language:", error);
      toast.error(t("updateFail"));
    } finally {
      // A desktop page goes on in the new language without loading anew.
      isSaving.current = false;
      setChosen(null);
    }
  }

  return { language: chosen ?? locale, isSaving: chosen !== null, choose };
}
