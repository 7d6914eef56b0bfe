/*
 * Checks the statistics from the formulas up to collecting during a call, with a clock that the
 * tests set by hand. Most cases feed samples for chosen seconds into a real store and read the
 * figures back, so the time of a report and the time at which a record starts come from the same
 * stubbed clock. The last group puts a fake connector and an observable call state around that
 * store.
 */
import type { CollectedStatistics } from '@pelora/voxlane';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import { defineCollectStatistics } from './defineCollectStatistics';
import { exportCallStatistics } from './exportCallStatistics';
import { createEmptyCallStatistics } from './model/CallStatistics';
import { calcBitrate, calcDurationTime, calcPercentageLost } from './model/formulas';
import { listRows } from './panel/listRows';

const START = 1_800_000_000_000;
/**
 * Shared by the stub and sampleAt, and set back before each test so that every call begins at
 * second 0.
 */
let elapsed = 0;
beforeEach(() => {
  elapsed = 0;
  // Far from the time of day, as after a sleep.
  vi.stubGlobal('performance', { timeOrigin: START, now: () => elapsed });
});
// The void keeps the hook from returning a value, which vitest could take for something to run or
// await.
afterEach(() => void vi.unstubAllGlobals());

type Fields = Record<string, unknown>;
type Reports = Partial<Record<'audio' | 'video' | 'content' | 'sentVideo', Fields>>;

/** Moves the clock to that second of the call. */
function sampleAt(second: number, { audio, video, content, sentVideo }: Reports): CollectedStatistics {
  // The clock has to move before the store sees the sample, because records take their start from
  // it and not from the report.
  elapsed = second * 1000;
  const timestamp = START + elapsed;
  // A kind without fields gets no report at all, while an empty object gives one with just id,
  // type and timestamp. Fields may override the id to stand for another stream.
  const report = (fields?: Fields) => fields && { id: 'first', type: 'rtp', timestamp, ...fields };
  const received = (fields?: Fields) => ({ inboundRtp: report(fields), synchronizationSources: {} });
  return {
    inbound: { audio: received(audio), video: received(video), secondVideo: received(content), additional: {} },
    outbound: { audio: {}, video: { outboundRtp: report(sentVideo) }, secondVideo: {}, additional: {} },
  } as CollectedStatistics;
}

function createStore() {
  const store = createEmptyCallStatistics();
  // Sets all starts to the current second, 0 here, from which the received sound counts its time.
  store.updateAllStartedTimestamps();
  return { store, measure: (second: number, reports: Reports) => store.setStatistics(sampleAt(second, reports)) };
}

describe('formulas', () => {
  // Shares are rounded to a tenth of a percent: 1 of 400 is 0.25 and becomes 0.3%. With nothing
  // received the result is 0% even if packets were lost.
  test.each([
    [5, 0, '0%'],
    [1, 3, '33.3%'],
    [5, 100, '5%'],
    [1, 400, '0.3%'],
    [3, 2, '150%'],
  ])('%i lost and %i received is %s', (lost, total, text) => {
    expect(calcPercentageLost({ lost, total })).toBe(text);
  });

  // 3 bytes in 16 ms are 1.5 bits per ms and round to 2kbps. The last three cases have no earlier
  // report, no time passed and a counter that went back; all give 0kbps.
  test.each([
    [125_000, 1, 1001, '1000kbps'],
    [3, 1, 17, '2kbps'],
    [125_000, 0, 1000, '0kbps'],
    [125_000, 5, 5, '0kbps'],
    [-500, 1, 1001, '0kbps'],
  ])('%i bytes from %i to %i ms are %s', (bytes, lastTimestamp, currentTimestamp, text) => {
    expect(calcBitrate({ lastBytes: 1000, currentBytes: 1000 + bytes, lastTimestamp, currentTimestamp })).toBe(text);
  });

  // The second case is a record with a timestamp of 0. The third is 25 hours, which shows as
  // 24:00:00.
  test.each([
    [3_725_000, '01:02:05'],
    [-START, '00:00:00'],
    [90_000_000, '24:00:00'],
  ])('%i ms are %s', (duration, text) => {
    expect(calcDurationTime({ startedTimestamp: START, timestamp: START + duration })).toBe(text);
  });
});

describe('the store', () => {
  test('the recent loss changes only when a window of seven seconds closes', () => {
    const { store, measure } = createStore();
    // The window opened at 0 closes at 7.5 with 2 lost of 98. At 14 only 6.5 seconds have passed,
    // so the 50 lost don't show. At 14.5 the window closes, and as the lost count fell from 12 to
    // 5, the loss is held at 0%.
    const readings = [
      [0, 10, 100],
      [6, 11, 150],
      [7.5, 12, 198],
      [14, 50, 250],
      [14.5, 5, 300],
    ] as const;
    const shown = readings.map(([second, packetsLost, packetsReceived]) => {
      measure(second, { audio: { packetsLost, packetsReceived }, video: { packetsLost, packetsReceived } });
      return [store.inbound.audio, store.inbound.video].map(({ inboundRtp }) => inboundRtp.percentagePacketsLostRecent);
    });
    expect(shown).toEqual(['0%', '0%', '2%', '2%', '0%'].map((text) => [text, text]));
  });

  test('a new stream adds to the totals of the main video, and replaces those of shared content', () => {
    const { store, measure } = createStore();
    const both = (second: number, fields: Fields) => measure(second, { video: fields, content: fields });
    both(1, { packetsReceived: 100, bytesReceived: 900_000 });
    both(10, { id: 'next', packetsReceived: 5, bytesReceived: 1000 });
    // Compared with the report of the same stream one second earlier, 125000 more bytes are
    // 1000kbps. The main video adds 100 packets of the first stream to these 10 and has lasted
    // since second 1; the content has lasted since second 10.
    both(11, { id: 'next', packetsReceived: 10, bytesReceived: 126_000, frameWidth: 640, frameHeight: 360 });
    const alike = { bitrate: '1000kbps', resolution: '640x360' };
    const { video, secondVideo } = store.inbound;
    expect(video.inboundRtp).toMatchObject({ ...alike, packetsReceived: 110, durationTime: '00:00:10' });
    expect(secondVideo.inboundRtp).toMatchObject({ ...alike, packetsReceived: 10, durationTime: '00:00:01' });
  });

  // A new source alone doesn't restart the time. 5 packets after 100 show a counter that began
  // anew, while 500 continue it, and the 9 seconds since the first report stand.
  test.each([
    [5, '00:00:00'],
    [500, '00:00:09'],
  ])('with a new source and %i packets after 100, the sent video has lasted %s', (packetsSent, duration) => {
    const { store, measure } = createStore();
    measure(1, { sentVideo: { mediaSourceId: 'camera', packetsSent: 100 } });
    measure(10, { sentVideo: { mediaSourceId: 'screen', packetsSent } });
    expect(store.outbound.video.outboundRtp.durationTime).toBe(duration);
  });

  test('after a reset nothing is held; the sound counts its time on, and the videos anew', () => {
    const { store, measure } = createStore();
    const reports = { audio: { bytesReceived: 5 }, video: {}, sentVideo: { bytesSent: 5 } };
    // A function, so that the records are looked up again after the reset.
    const records = () => [
      store.inbound.audio.inboundRtp,
      store.inbound.video.inboundRtp,
      store.outbound.video.outboundRtp,
    ];
    measure(1, reports);
    store.reset();
    for (const record of records()) expect(record).toMatchObject({ timestamp: 0, bitrate: undefined });
    measure(20, reports);
    // The sound still counts from second 0, where the store was made. For both videos the report
    // at second 20 is a first one again and sets a new start.
    expect(records().map(({ durationTime }) => durationTime)).toEqual(['00:00:20', '00:00:00', '00:00:00']);
  });

  test('only listed fields of the listed type are kept, and only plain values get a row', () => {
    const { store, measure } = createStore();
    // None of these may leave a row: text where a number belongs, a number where text belongs, a
    // field outside the list and a structure.
    const odd = { ssrc: '7', mid: 0, psnr: 3, qualityLimitationDurations: { cpu: 1 } };
    measure(1, { sentVideo: { ...odd, bytesSent: 9, active: false }, video: {} });
    const rows = listRows(store.outbound.video.outboundRtp, 'outboundVideo', true);
    expect(rows.map(({ name, value }) => `${name} ${value}`)).toEqual([
      'durationTime 00:00:00',
      'bytesSent 9',
      'bitrate 0kbps',
      'id first',
      'type rtp',
      `timestamp ${START + 1000}`,
      'active false',
      'retransmittedPacketsSent 0',
    ]);
    const received = store.inbound.video.inboundRtp;
    // A received video stores a map of reports and the id of the current one. Neither makes a row,
    // so expanding adds nothing.
    expect(listRows(received, 'inboundVideo', true)).toEqual(listRows(received, 'inboundVideo', false));
  });

  test('the file has the derived figures before the stored ones', () => {
    const { store, measure } = createStore();
    measure(1, { video: { packetsReceived: 8, packetsLost: 1 } });
    let body = '';
    exportCallStatistics(store, (file) => (body = file.body as string));
    const saved = JSON.parse(body);
    // Comparing arrays of keys and entries checks their order too, which comparing the objects
    // would not.
    expect(Object.keys(saved)).toEqual(['inbound', 'outbound', 'additional']);
    expect(Object.keys(saved.outbound.video)).toEqual(['outboundRtp', 'mediaSource', 'codec', 'remoteInboundRtp']);
    expect(Object.entries(saved.inbound.video.inboundRtp)).toEqual([
      ['packetsReceived', 8],
      ['packetsLost', 1],
      ['bytesReceived', 0],
      ['durationTime', '00:00:00'],
      ['percentagePacketsLost', '12.5%'],
      ['percentagePacketsLostRecent', '0%'],
      ['bitrate', '0kbps'],
      ['_items', { first: { id: 'first', type: 'rtp', timestamp: START + 1000, packetsReceived: 8, packetsLost: 1 } }],
      ['currentInboundRtp', 'first'],
    ]);
    // JSON leaves out undefined fields, so a record without a report keeps just its timestamp of
    // 0.
    expect(saved.additional.transport).toEqual({ timestamp: 0 });
  });
});

describe('collecting', () => {
  // Builds a running subscription with the call not yet begun. The returned functions play the
  // connector, the call state and the reader of the store.
  function subscribe({ off = () => {} } = {}) {
    const { store } = createStore();
    const isInCall = observable.box(false);
    const logStatistics = vi.fn<(message: string, summary: object) => void>();
    // It keeps its handlers, as a connector does that fails to let go of them.
    const handlers = new Map<string, (sample?: unknown) => void>();
    const facade = { on: (event: string, handler: () => void) => handlers.set(event, handler), off };
    // Reading the box inside the condition lets the collector react when setInCall changes it.
    const dispose = defineCollectStatistics({
      callStatisticsStore: store,
      hasAvailableToCollectCallStatistics: () => isInCall.get(),
      logStatistics,
    })(facade as never);
    return {
      dispose,
      logStatistics,
      setInCall: (value: boolean) => runInAction(() => isInCall.set(value)),
      measure: (second: number) =>
        handlers.get('stats:collected')?.(sampleAt(second, { video: { packetsReceived: 8 } })),
      stop: () => handlers.get('stats:stopped')?.(),
      countPackets: () => store.inbound.video.inboundRtp.packetsReceived,
    };
  }

  test('samples count while the call lasts; a stop empties the store, and the end logs what it held', () => {
    const { setInCall, measure, stop, countPackets, logStatistics, dispose } = subscribe();
    setInCall(true);
    measure(1);
    expect(countPackets()).toBe(8);
    stop();
    expect(countPackets()).toBe(0);
    // The stop ended the first stretch, so the time runs from second 2 to second 5 and the summary
    // says three seconds.
    measure(2);
    measure(5);
    setInCall(false);
    // The handler is still in the map and does get this sample, but the call is over, so the store
    // has to stay empty.
    measure(6);
    dispose();
    expect(countPackets()).toBe(0);
    const video = { packetsLost: 0, packetsReceived: 8, durationTime: '00:00:03' };
    // One entry, although the call's end is followed by a disposal. Kinds that had no report are
    // left out of the summary.
    expect(logStatistics.mock.calls).toEqual([['session statistics', { video }]]);
  });

  test('the end empties the store and logs once, also when the connector fails to let go', () => {
    const off = vi.fn<() => void>(() => {
      throw new Error('gone');
    });
    const { setInCall, measure, countPackets, logStatistics, dispose } = subscribe({ off });
    setInCall(true);
    measure(1);
    // The error comes through to the caller, yet the store must be emptied and the summary logged
    // all the same.
    expect(dispose).toThrow('gone');
    dispose();
    // Across both disposals off is called twice, though it throws each time, and the second
    // disposal neither throws nor logs again.
    expect([countPackets(), off.mock.calls.length, logStatistics.mock.calls.length]).toEqual([0, 2, 1]);
  });
});
