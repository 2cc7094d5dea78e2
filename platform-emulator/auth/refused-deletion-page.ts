import { pageFrame } from "./page-frame";

const words = {
  en: {
    title: "Your account was not deleted",
    changed:
      "One of your workspaces still needs you: something is on its way or unpaid, or nobody else owns it. Your profile names it, under “Delete account”.",
    outdated: "This link has expired, or belongs to another account. You can ask for a new one in your profile.",
    profile: "Open your profile",
  },
  de: {
    title: "Ihr Account wurde nicht gelöscht",
    changed:
      "Einer Ihrer Workspaces braucht Sie noch: Dort ist noch etwas unterwegs oder unbezahlt, oder er hat sonst keinen Inhaber. Ihr Profil nennt ihn unter „Account löschen“.",
    outdated: "Dieser Link ist abgelaufen oder gehört zu einem anderen Account. Einen neuen gibt es in Ihrem Profil.",
    profile: "Profil öffnen",
  },
};

/** What somebody reads whose link from the mail deletes nothing. */
export function refusedDeletionPage(language: "de" | "en", code: string | undefined): string {
  const text = words[language];
  const reason = code === "DELETION_PLAN_CHANGED" ? text.changed : text.outdated;
  const body = `<p>${reason}</p><p><a href="/${language}/account-profile">${text.profile}</a></p>`;
  return pageFrame({ language, title: text.title, hasLogo: true, body });
}
