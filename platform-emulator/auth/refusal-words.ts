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
 * What people read when one of the platform's own services refuses them, and no screen has a text for the reason. What
 * screens don't offer comes from a fault alone and needs no German.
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

  // Orders
  "this vehicle type is not offered": "Dieser Fahrzeugtyp wird nicht angeboten.",
  "this way of paying is not agreed": "Diese Zahlungsart ist nicht vereinbart.",
  "the order is cancelled": "Der Auftrag ist storniert.",
  "the order is delivered": "Der Auftrag ist abgeschlossen.",

  // Customers and rewards
  "the e-mail address is not valid": "Das ist keine E-Mail-Adresse.",
  "a balance is filled by at most 10,000 EUR at once": "Laden Sie höchstens 10.000 € auf einmal auf.",
  "the vehicle takes part already": "Das Fahrzeug nimmt schon teil.",
  "the vehicle does not take part": "Das Fahrzeug nimmt nicht teil.",
  "the vehicle needs a front and a rear photo": "Das Fahrzeug braucht ein Foto von vorn und eines von hinten.",
  "this month has a photo already": "Für diesen Monat gibt es schon ein Foto.",

  // Vehicles
  "another vehicle has this plate": "Dieses Kennzeichen hat schon ein anderes Fahrzeug.",
  "unknown vehicle type": "Diesen Fahrzeugtyp gibt es nicht.",
  "brand and model are required": "Marke und Modell fehlen.",
  "unknown brand or model": "Diese Marke oder dieses Modell gibt es nicht.",
  "at most 100 vehicles at a time": "Höchstens 100 Fahrzeuge auf einmal.",
  "no approved reports in this period": "In diesem Zeitraum gibt es keine freigegebenen Belege.",

  // Workspaces
  "there is no application": "Es gibt keine Bewerbung.",
  "there is no offer any more": "Das Angebot gibt es nicht mehr.",
  "the application is being reviewed": "Die Bewerbung ist in Prüfung.",
  "Another workspace is open by now.": "Inzwischen ist ein anderer Workspace geöffnet.",
  "Only an owner can delete this workspace.": "Nur ein Inhaber kann diesen Workspace löschen.",
  "The confirmation does not match.": "Die Bestätigung stimmt nicht.",
  "Something has changed meanwhile. Try again.": "Inzwischen hat sich etwas geändert. Versuchen Sie es erneut.",
};

/** The same for sentences that name a thing. */
const germanForms: [sentence: RegExp, german: string][] = [
  [/^DocuWare has no field "(.+)"$/, "DocuWare hat kein Feld „$1“."],
  [/^.+ not found$/, "Das gibt es nicht mehr."],
  [/^.+ has changed$/, "Das hat inzwischen jemand geändert."],
];

/** A refusal's sentence as its reader understands it. */
export function refusalSentence(sentence: string, language: keyof Words): string {
  if (language === "en") return sentence;
  const form = germanForms.find(([known]) => known.test(sentence));
  return germanSentences[sentence] ?? (form ? sentence.replace(...form) : sentence);
}

/** Says a refusal in the language in which the request was made. */
export async function withRefusalWords(request: Request, answer: Response): Promise<Response> {
  if (answer.status < 400 || !answer.headers.get("content-type")?.includes("json")) return answer;
  const refusal = (await answer.clone().json()) as { code?: string } | null;
  const words = wordsByCode[refusal?.code ?? ""];
  if (!words) return answer;
  const language = request.headers.get("accept-language")?.startsWith("de") ? "de" : "en";
  return Response.json({ ...refusal, message: words[language] }, { status: answer.status });
}
