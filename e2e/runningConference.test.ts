import { expect, test } from 'vitest';

import { actAs, createOpener, followLinkAsGuest, type Person, signIn, startServer } from './src';

const PIN_IN_LINK = '&pin=NDcxMQ%3D%3D';
const OFFER = /^The conference will end in \d+ minutes/;

/** Presses the button, and pastes what it has put on the clipboard. */
async function copiesLink(person: Person): Promise<string> {
  const { page } = person;
  await person.press('Copy conference link');
  await person.reads('Copied');
  await person.noLongerReads('Copied');
  const paste = await page.evaluateHandle(() => ({
    text: new Promise<string>((resolve) => {
      addEventListener('paste', (event) => resolve(event.clipboardData!.getData('text/plain')), { once: true });
    }),
  }));
  await page.keyboard.press('Control+V');
  return paste.evaluate(({ text }) => text);
}

/** Unless it has opened by itself. */
const opensParticipants = ({ page }: Person) =>
  page
    .getByRole('navigation')
    .getByRole('button', { name: /Participants/ })
    .evaluate((item: HTMLElement) => {
      if (!item.ariaCurrent) item.click();
    });

test('a moderator records, lays out, invites to and extends a temporary conference, leaves it, and ends it', async () => {
  const server = await startServer();
  const mail = createOpener();
  const parameters = ['pelora://3002'];
  const [anna, clara] = await Promise.all([
    signIn(server, 'anna', { parameters, environment: mail.environment }),
    signIn(server, 'clara', { parameters }),
  ]);

  await anna.page.getByTestId('conference-start-recording').click();
  await anna.page.getByTestId('conference-stop-recording').waitFor();
  await anna.press('Open mosaic list');
  await anna.page.getByText('Autofocus').click();
  await anna.press('Yes');
  await anna.page.getByRole('button', { name: 'Autofocus' }).and(anna.page.locator('[aria-current]')).waitFor();
  await anna.press('Close mosaic list');

  await clara.page.getByTestId('conference-stop-recording').waitFor();
  await clara.press('Open mosaic list');
  await clara.page.getByRole('button', { name: 'Autofocus' }).and(clara.page.locator('[aria-current]')).waitFor();
  await clara.press('Close mosaic list');
  await clara.hangsUp();
  await clara.client.stop();

  const link = `https://${server.host}/client?conference=3002`;
  expect(await copiesLink(anna)).toBe(link + PIN_IN_LINK);
  const greta = await followLinkAsGuest(server, `3002${PIN_IN_LINK}`);
  await greta.isInCallWith('3002');
  expect(await copiesLink(greta)).toBe(link);

  await opensParticipants(anna);
  await anna.page.getByRole('complementary').getByRole('button', { name: 'Actions' }).first().click();
  await anna.page.getByText('Invite by e-mail').click();
  const invitation = decodeURIComponent(await mail.opened());
  expect(invitation).toMatch(/^mailto:\?subject=.*&body=Anna Berg /);
  expect(invitation).toContain(`${link}&pin=NDcxMQ==\n`);

  const ask = await actAs(server, 'anna');
  const stopTime = Math.floor(Date.now() / 1000) + 500;
  await ask('PATCH', 'v1/conference/3002', { stopTime, shutdown: true });
  await anna.reads(OFFER);
  const countdown = anna.page.locator('.call-header__time-left');
  await countdown.waitFor();
  expect(await greta.page.getByText(OFFER).count()).toBe(0);
  await anna.press('extend by 10 minutes');
  await anna.reads('The conference was successfully extended');
  await countdown.waitFor({ state: 'detached' });
  expect(await ask('GET', 'v1/conference/3002')).toMatchObject({ data: { conference: { stopTime: stopTime + 600 } } });

  await anna.press('End the call');
  await anna.press('Leave conference');
  await anna.isInNoCall();
  await greta.isInCallWith('3002');

  await anna.joins('3002');
  await opensParticipants(anna);
  await anna.reads('Greta');
  await anna.press('End the call');
  await anna.press('End conference for everyone');
  await Promise.all([anna.isInNoCall(), greta.isInNoCall()]);
  await expect(ask('GET', 'v1/conference/3002')).rejects.toThrow('does not exist');
});
