type Words = { en: string; de: string };

const wrongCode: Words = { en: "This code is not correct.", de: "Dieser Code stimmt nicht." };
const oldCode: Words = {
  en: "This code has expired. Request a new one.",
  de: "Dieser Code ist abgelaufen. Fordern Sie einen neuen an.",
};
const known: Words = {
  en: "There already is an account with this email address.",
  de: "Mit dieser E-Mail-Adresse gibt es schon ein Konto.",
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
  PASSWORD_TOO_SHORT: {
    en: "A password needs at least 8 characters.",
    de: "Ein Passwort braucht mindestens 8 Zeichen.",
  },
};

/** Says a refusal in the language in which the request was made. */
export async function withRefusalWords(request: Request, answer: Response): Promise<Response> {
  if (answer.status < 400 || !answer.headers.get("content-type")?.includes("json")) return answer;
  const refusal = (await answer.clone().json()) as { code?: string } | null;
  const words = wordsByCode[refusal?.code ?? ""];
  if (!words) return answer;
  const language = request.headers.get("accept-language")?.startsWith("de") ? "de" : "en";
  return Response.json({ ...refusal, message: words[language] }, { status: answer.status });
}
