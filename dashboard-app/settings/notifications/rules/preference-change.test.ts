/*
 * Checks which steps a switch takes and how the settings look afterwards, on a small snapshot with
 * one marketing row and one service row. The table of cases switches the email channel and
 * compares the whole plan, so the order of its steps counts. The last test covers the consent
 * shown while a change is being saved.
 */
import { expect, it } from "vitest";
import type { NotificationPreferencesSnapshot } from "#app/session/notification-preferences";
import { planPreferenceChange, withPreferenceChange } from "./preference-change";

/**
 * Both channels can be switched off here, so the cases differ in category, consent and enabled
 * channels only.
 */
const row = (key: string, category: string, push: boolean, email: boolean) => ({
  key,
  category,
  canDisable: true,
  channels: [
    { channel: "push" as const, enabled: push, canDisable: true },
    { channel: "email" as const, enabled: email, canDisable: true },
  ],
});
/**
 * The arguments set the consent and the two channels of "offers"; "general" stays on in both,
 * which shows that other rows don't count towards the last channel.
 */
const settings = (optedIn: boolean, push: boolean, email: boolean): NotificationPreferencesSnapshot => ({
  preferences: [row("offers", "marketing", push, email), row("general", "service", true, true)],
  marketingPreferences: [{ category: "marketing", optedIn }],
  eligibleContactChannels: { email: true, sms: false, whatsapp: false },
});
const consent = (optedIn: boolean) => ({ kind: "consent", category: "marketing", optedIn });
const change = { kind: "preference" };

// A case without a key switches "offers". For the last channel, push is off and email on:
// switching email off leaves none, so the consent is withdrawn after the change.
it.each([
  { name: "a service notice", before: settings(false, false, false), key: "general", enabled: false, plan: [change] },
  { name: "the first channel", before: settings(false, false, false), enabled: true, plan: [consent(true), change] },
  { name: "a second channel", before: settings(true, true, false), enabled: true, plan: [change] },
  { name: "one of two channels", before: settings(true, true, true), enabled: false, plan: [change] },
  { name: "the last channel", before: settings(true, false, true), enabled: false, plan: [change, consent(false)] },
])("switches $name in the right steps", ({ before, key = "offers", enabled, plan }) => {
  expect(planPreferenceChange(before, { key, channel: "email", enabled })).toEqual(plan);
});

it("shows advertising as agreed to for as long as one channel is on", () => {
  // Email goes off in both runs. With push on the consent stays true; with push off it turns
  // false.
  const off = (before: NotificationPreferencesSnapshot) =>
    withPreferenceChange(before, { key: "offers", channel: "email", enabled: false });
  expect(off(settings(true, true, true)).marketingPreferences).toEqual([{ category: "marketing", optedIn: true }]);
  expect(off(settings(true, false, true)).marketingPreferences).toEqual([{ category: "marketing", optedIn: false }]);
});
