import { expect, it, vi } from "vitest";
import { createSessionEpoch, SessionScopeChangedError } from "./index";

it("closes the session to everybody until the last change is released", () => {
  const epoch = createSessionEpoch({ onTransitionBegin: () => undefined });
  const [signOut, signIn] = [epoch.beginTransition(), epoch.beginTransition()];
  expect(() => epoch.capture()).toThrow(SessionScopeChangedError);
  expect(() => epoch.assert()).toThrow(SessionScopeChangedError);
  expect([epoch.commitTransition(signOut), epoch.commitTransition(signOut), epoch.commitTransition(signIn)]).toEqual([
    1, 1, 2,
  ]);
  epoch.releaseTransition(signOut);
  expect(() => epoch.capture()).toThrow(SessionScopeChangedError);
  expect(epoch.current()).toBe(2);
  epoch.releaseTransition(signIn);
  expect(epoch.capture()).toBe(2);
  expect(() => epoch.assert(1)).toThrow(SessionScopeChangedError);
  expect(() => epoch.commitTransition(signIn)).toThrow(SessionScopeChangedError);
  epoch.assert(2);
});

it("leaves everything as it was after a change that did not happen", () => {
  const onTransitionBegin = vi.fn();
  const epoch = createSessionEpoch({ onTransitionBegin });
  epoch.releaseTransition(epoch.beginTransition());
  onTransitionBegin.mockImplementation(() => {
    throw new Error("cannot cut");
  });
  expect(() => epoch.beginTransition()).toThrow("cannot cut");
  expect(epoch.capture()).toBe(0);
});
