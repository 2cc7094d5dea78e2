import { PHONE_CHANNEL_HEADER } from "#app/runtime";
import { isVoiceOnlyPhoneNumber } from "#app/runtime/phones";

export type PhoneOtpChannel = "whatsapp" | "sms" | "voice";
export type LastPhoneOtp = { phoneNumber: string; channel: PhoneOtpChannel };

const RESEND_AFTER_SECONDS = 30;
/** Germany, Austria and Switzerland, where a computer's voice can read out a code. */
const VOICE_PREFIX = /^\+4[139]/;

function channelFor(phoneNumber: string, wanted: PhoneOtpChannel): PhoneOtpChannel {
  const isVoiceOnly = isVoiceOnlyPhoneNumber(phoneNumber);
  if (VOICE_PREFIX.test(phoneNumber) && (wanted === "voice" || isVoiceOnly)) return "voice";
  return wanted === "whatsapp" && !isVoiceOnly ? "whatsapp" : "sms";
}

/** How a code reaches a number in its international form, and which other ways there are. */
export function phoneOtpDelivery(phoneNumber: string, lastSend?: LastPhoneOtp | null) {
  const wanted = lastSend?.phoneNumber === phoneNumber ? lastSend.channel : "whatsapp";
  const channel = phoneNumber ? channelFor(phoneNumber, wanted) : "whatsapp";
  return {
    deliveredBy: channel,
    deliveredByCall: channel === "voice",
    resendChannel: channel,
    canOfferCall: channel !== "voice" && VOICE_PREFIX.test(phoneNumber),
    canOfferSms: phoneNumber !== "" && channel === "whatsapp",
  };
}

export const defaultPhoneOtpChannel = (phoneNumber: string): PhoneOtpChannel =>
  phoneOtpDelivery(phoneNumber).resendChannel;

export const phoneOtpChannelHeaders = (channel: PhoneOtpChannel) => ({ headers: { [PHONE_CHANNEL_HEADER]: channel } });

/** How long until the next code may be asked for; both times in seconds. */
export const secondsUntilResend = (lastSentAt: number, now: number): number =>
  lastSentAt <= 0 ? 0 : Math.max(0, Math.ceil(lastSentAt + RESEND_AFTER_SECONDS - now));

/** For forms that show no countdown. @public */
export const canResendPhoneOtp = (lastSentAt: number, now: number): boolean =>
  secondsUntilResend(lastSentAt, now) === 0;
