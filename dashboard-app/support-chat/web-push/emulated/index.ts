import { setPushProvider } from "../push-messaging";

/** A push service without a push service: it hands out tokens, and nothing ever arrives. */
export function emulatePushProvider(): void {
  let token = "";
  setPushProvider({
    isSupported: async () => true,
    open: () => ({
      async getToken() {
        token ||= `emulated-${crypto.randomUUID()}`;
        return token;
      },
      async deleteToken() {
        token = "";
      },
    }),
  });
}
