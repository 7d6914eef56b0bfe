/*
 * Mounts the real button in a browser with fake sources and counts the requests caused by mouse
 * and screen reader. The settings model serves as the server's state too, so each success changes
 * what the next click does.
 */
import { keepFocus } from '@pelora/clients-ui';
import { mount, pressByScreenReader } from '@pelora/clients-ui/testing';
import { noop } from '@pelora/utils';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';

import { ConferenceSettingsModel } from '../../store/ConferenceSettingsModel';
import { ConferenceRecordingButton } from './ConferenceRecordingButton';
import type { RecordingSources } from './ports';

test('a double click on "REC" does the same as one click, and the next click the opposite', async () => {
  const settings = ConferenceSettingsModel.create();
  const requests: string[] = [];
  // Answers at once, so the button may be enabled again before the second click of a double click
  // arrives.
  const answer = (request: string) => async () => void requests.push(request);
  // The error has no show, because no request fails here; hide is needed at each start.
  const sources = {
    notificator: { others: { errors: { insufficientStorageSpace: { hide: noop } } } },
    serverApi: { requestStartRecording: answer('start'), requestStopRecording: answer('stop') },
    getConference: () => '1',
    getConferenceSettings: () => settings,
    hasRecordingInServer: () => settings.recording,
  } as unknown as RecordingSources;
  onTestFinished(keepFocus());
  mount(<ConferenceRecordingButton kind="conference" sources={sources} />);
  const button = page.getByRole('button');

  await button.dblClick();
  expect(requests).toEqual(['start']);
  expect(document.activeElement).toBe(document.body); // so that Space talks
  await button.dblClick();
  expect(requests).toEqual(['start', 'stop']);
  // Follows the double click directly and must still count, so it can't be taken for a repeated
  // click. Unlike the mouse, it leaves the focus on the button.
  pressByScreenReader(button);
  expect(requests).toEqual(['start', 'stop', 'start']);
  await expect.element(button).toHaveFocus();
});
