/*
 * Walks a gate's record through the steps of an update and checks what each state refuses and what
 * it lets pass. `reach` replays `STEPS` on a fresh record, so the cases share constants but no
 * gate. The first table pairs a state with an attempt and its code, and the later tests follow one
 * reload or one page load to its end.
 */
import { expect, test } from 'vitest';

import { GATE_CHANGES as change } from './gateDecisions';
import { parseGateRecord, type NavigationGateRecord } from './gateRecord';

const seal = { ownerClientId: 'owner', nonce: 'n', token: 't' };
const build = { scopeURL: 'https://a/', scriptURL: 'https://a/w.js', buildId: '2' };
const reload = { clientId: 'owner', resultingClientId: 'next', targetURL: 'https://a/' };

/** The steps of an update, in their order. */
const STEPS = {
  sealed: (gate) => change.seal(gate, seal),
  staged: (gate) =>
    change.stageActivation(gate, seal, { candidate: build, targetURL: 'https://a/' }, ['owner', 'other']),
  granted: (gate) => change.grantActivation(gate, seal, build),
  settled: (gate) => change.settleActivation(gate, seal),
  issued: (gate) => change.authorizeNavigation(gate, seal, build),
  navigating: (gate) => change.beginNavigation(gate, reload, build),
} satisfies Record<string, (gate: NavigationGateRecord) => unknown>;

/**
 * Runs the steps up to and including `last`: 'granted' means sealed, staged and granted, without
 * settled. The order of the keys in `STEPS` therefore matters.
 */
function reach(last: keyof typeof STEPS): NavigationGateRecord {
  const gate = parseGateRecord();
  for (const [name, step] of Object.entries(STEPS)) {
    step(gate);
    if (name === last) break;
  }
  // Parsing again makes the test fail here if a step leaves a record that the format refuses.
  return parseGateRecord(gate);
}

test.each<[keyof typeof STEPS, string, (gate: NavigationGateRecord) => void]>([
  ['sealed', 'SEAL_MISMATCH', (gate) => change.seal(gate, { ...seal, token: 'other' })],
  ['sealed', 'ADMISSION_SEALED', (gate) => change.completeAdmission(gate, 'stranger', 'https://a/', build)],
  ['staged', 'ACTIVATION_INVALID', (gate) => change.grantActivation(gate, seal, { ...build, buildId: '3' })],
  ['staged', 'ASYNC_GUARD', (gate) => change.authorizeNavigation(gate, seal, build, async () => {})],
  ['granted', 'IN_FLIGHT', (gate) => change.release(gate, seal)],
  ['granted', 'IN_FLIGHT', (gate) => change.abandon(gate, seal)],
  ['navigating', 'ALREADY_STARTED', (gate) => change.release(gate, seal)],
  [
    'navigating',
    'ADMISSION_SEALED',
    (gate) => change.completeAdmission(gate, 'next', 'https://a/', { ...build, buildId: '1' }),
  ],
])('a gate that is %s refuses with %s', (last, code, attempt) => {
  // A text given to `toThrow` needs to be only a part of the message, so 'IN_FLIGHT' matches
  // LEGACY_ACTIVATION_IN_FLIGHT.
  expect(() => attempt(reach(last))).toThrow(code);
});

test("only the owner's reload passes a seal, once it is allowed, and ends it", () => {
  // Settling leaves the phase at 'prepared', and a sealed gate lets a reload begin only at
  // 'issued'.
  expect(change.beginNavigation(reach('settled'), reload, build)).toBe(false);
  expect(change.beginNavigation(reach('issued'), { ...reload, clientId: 'other' }, build)).toBe(false);
  const gate = reach('navigating');
  change.completeAdmission(gate, 'next', 'https://a/', build);
  expect(gate).toEqual({ formatVersion: 2 });
});

test('a page that is being loaded keeps a seal off until it is given up, and then never starts', () => {
  const gate = parseGateRecord();
  change.beginNavigation(gate, reload, build);
  expect(() => change.seal(gate, seal)).toThrow('LEGACY_NAVIGATION_PENDING');
  // 'next' is not among these ids, so it moves from `pending` to `revoked`. That lets the seal in,
  // and it outlasts the release.
  change.revokeAbsentNavigations(gate, ['owner']);
  change.seal(gate, seal);
  change.release(gate, seal);
  expect(() => change.completeAdmission(gate, 'next', 'https://a/', build)).toThrow('LEGACY_ADMISSION_REVOKED');
});

// The patches leave an authorization without its seal, an authorization in version 1, and an
// unknown key.
test.each([{ sealed: undefined }, { formatVersion: 1 }, { more: true }])('a record with %j is refused', (patch) => {
  expect(() => parseGateRecord({ ...reach('staged'), ...patch })).toThrow('LEGACY_NAVIGATION_GATE_INVALID');
});
