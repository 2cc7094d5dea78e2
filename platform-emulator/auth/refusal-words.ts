import type { Words } from "./user-language";

const wrongCode: Words = { en: "This code is not correct.", de: "Dieser Code stimmt nicht." };
const oldCode: Words = {
  en: "This code has expired. Request a new one.",
  de: "Dieser Code ist abgelaufen. Fordern Sie einen neuen an.",
};
const known: Words = {
  en: "There already is an account with this email address.",
  de: "Mit dieser E-Mail-Adresse gibt es schon einen Account.",
};

/** What people read when the auth service refuses them. Its library speaks to developers, and only English. */
const wordsByCode: Record<string, Words> = {
  INVALID_OTP: wrongCode,
  OTP_EXPIRED: oldCode,
  OTP_NOT_FOUND: oldCode,
  TOO_MANY_ATTEMPTS: {
    en: "Too many attempts. Request a new code.",
    de: "Zu viele Versuche. Fordern Sie einen neuen Code an.",
  },
  USER_ALREADY_EXISTS: known,
  USER_ALREADY_EXISTS_USE_ANOTHER_EMAIL: known,
  INVALID_EMAIL: { en: "This is no email address.", de: "Das ist keine E-Mail-Adresse." },
  PHONE_NUMBER_EXIST: {
    en: "This phone number belongs to another account.",
    de: "Diese Telefonnummer gehört zu einem anderen Account.",
  },
  PASSWORD_TOO_SHORT: {
    en: "A password needs at least 8 characters.",
    de: "Ein Passwort braucht mindestens 8 Zeichen.",
  },
};

/**
 * What people read when one of the platform's own services refuses them, and no screen has a text for the reason.
 */
const germanSentences: Record<string, string> = {
  "your role does not allow this": "Ihre Rolle erlaubt das nicht.",
  "that is another organization": "Inzwischen ist ein anderer Workspace geöffnet.",
  "somebody else is signed in": "Inzwischen ist jemand anderes angemeldet.",
  "somebody else drives this order": "Diesen Auftrag fährt jemand anderes.",
  "somebody else was invited": "Die Einladung gilt für jemand anderen.",
  "the fleet takes no orders of this customer": "Die Flotte nimmt von diesem Kunden keine Aufträge an.",
  "your dispatcher takes orders for you": "Aufträge nimmt Ihr Disponent für Sie an.",
  "your dispatcher looks after the vehicles": "Um die Fahrzeuge kümmert sich Ihr Disponent.",
  "only businesses connect with a fleet": "Nur Unternehmen können sich mit einer Flotte verbinden.",
  "only carriers take part": "Nur Speditionen und Fahrer können teilnehmen.",
  "shops belong to businesses": "Shops gehören zu Unternehmen.",
  "choose a workspace first": "Wählen Sie zuerst einen Workspace.",
  "you are a member of this workspace already": "Sie sind schon Mitglied dieses Workspace.",
  "it has only just been sent": "Das wurde gerade erst gesendet.",
  "it was sent a moment ago": "Das wurde gerade erst gesendet.",
  "the recipient has just been told": "Der Empfänger hat gerade erst eine Nachricht bekommen.",
  "no attempts are left": "Es sind keine Versuche mehr übrig.",
  "the tour is over": "Die Tour ist beendet.",
  "the series has ended": "Die Serie ist beendet.",
  "the order is paid": "Der Auftrag ist bezahlt.",
  "the link has run out": "Der Link ist abgelaufen.",
  "the file is damaged": "Die Datei ist beschädigt.",
};

/** A refusal's sentence as its reader understands it. */
export const refusalSentence = (sentence: string, language: keyof Words): string =>
  (language === "de" && germanSentences[sentence]) || sentence;

/** Says a refusal in the language in which the request was made. */
export async function withRefusalWords(request: Request, answer: Response): Promise<Response> {
  if (answer.status < 400 || !answer.headers.get("content-type")?.includes("json")) return answer;
  const refusal = (await answer.clone().json()) as { code?: string } | null;
  const words = wordsByCode[refusal?.code ?? ""];
  if (!words) return answer;
  const language = request.headers.get("accept-language")?.startsWith("de") ? "de" : "en";
  return Response.json({ ...refusal, message: words[language] }, { status: answer.status });
}
