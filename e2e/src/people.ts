import type { PracticeServer } from '@pelora/practice-server';
import type { Locator, Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';

import { type Login, startServer } from './practice';
import { glance, listen, listOpenDevices, watchDevices, watchTracks } from './senses';
import { type StartedClient, startClient } from './startClient';

type Text = string | RegExp;
type ClientOptions = NonNullable<Parameters<typeof startClient>[1]> & {
  /** Otherwise the person closes "Invite or add participants" at once: it meets every moderator who is first in a room. */
  isOfferedToInvite?: boolean;
};
type StartOptions = Omit<ClientOptions, 'signedInAs'>;
type Picture = 'remoteMediaStream' | 'remoteContentMediaStream';

const PATIENCE = { timeout: 60_000 };
/** The invented microphone beeps once a second. */
const SILENCE_SECONDS = 1.5;

/** Somebody at a started client. Whatever they see, hear or read is waited for. */
export class Person<Client extends Pick<StartedClient, 'page' | 'startBeside'> = StartedClient> {
  readonly page: Page;

  constructor(readonly client: Client) {
    this.page = client.page;
    this.page.setDefaultTimeout(PATIENCE.timeout);
  }

  get dialField(): Locator {
    return this.page.getByTestId('dialpad').locator('input');
  }

  button(name: Text): Locator {
    return this.page.getByRole('button', { name, exact: true });
  }

  async press(name: Text): Promise<void> {
    await this.button(name).click();
  }

  /** For a button on a picture or in full screen, which is there only while the pointer moves. Of several, the last. */
  async pressFloating(name: Text): Promise<void> {
    const tryOnce = async () => {
      await this.page.mouse.move(700, 300);
      await this.page.mouse.move(720, 320);
      return this.button(name).evaluateAll((buttons: HTMLElement[]) => {
        buttons.at(-1)?.click();
        return buttons.length;
      });
    };
    await expect.poll(tryOnce, PATIENCE).toBeGreaterThan(0);
  }

  async reads(text: Text): Promise<void> {
    await this.page.getByText(text).filter({ visible: true }).first().waitFor();
  }

  async noLongerReads(text: Text): Promise<void> {
    await this.page.getByText(text).filter({ visible: true }).first().waitFor({ state: 'hidden' });
  }

  async isRegistered(): Promise<void> {
    await this.page.getByRole('img', { name: 'Connected to the server', exact: true }).first().waitFor();
  }

  /** Types into the dial pad, which it opens if need be, and presses Enter. */
  async dials(value: string): Promise<void> {
    // In one go: a click would close the pad that the end of a call has opened meanwhile.
    await this.page.getByTestId('navigation-item-dialpad').evaluate((item: HTMLElement) => {
      if (!item.ariaCurrent) item.click();
    });
    await this.dialField.fill(value);
    await this.dialField.press('Enter');
  }

  /** Dials, and waits until the call is up. */
  async joins(number: string): Promise<void> {
    await this.dials(number);
    await this.isInCallWith(number.split(/[@#]/)[0]!);
  }

  /** Clicks a link outside the client. */
  async opens(link: string): Promise<void> {
    await this.client.startBeside(link);
  }

  async isInCallWith(number: string): Promise<void> {
    await this.reads(new RegExp(`^Currently connected to .*${number}@`));
    await this.page.getByRole('timer').waitFor();
  }

  async hangsUp(): Promise<void> {
    await this.press('End the call');
    await this.isInNoCall();
  }

  async closesWindow(): Promise<void> {
    await this.page.close({ runBeforeUnload: true });
  }

  /** The next microphone that the page opens hums without a pause: a single reading can miss the beeps of the invented one. */
  keepsTalking(): Promise<void> {
    return this.page.evaluate(() => {
      const { mediaDevices } = navigator;
      mediaDevices.getUserMedia = async () => {
        Reflect.deleteProperty(mediaDevices, 'getUserMedia');
        const context = new AudioContext();
        const voice = new OscillatorNode(context, { type: 'sawtooth' });
        const microphone = context.createMediaStreamDestination();
        voice.connect(microphone);
        voice.start();
        return microphone.stream;
      };
    });
  }

  async isInNoCall(): Promise<void> {
    await this.button('End the call').waitFor({ state: 'detached' });
  }

  seesMovingPicture(picture: Picture = 'remoteMediaStream'): Promise<void> {
    return this.#sees('a moving picture', picture);
  }

  seesStillPicture(picture: Picture = 'remoteMediaStream'): Promise<void> {
    return this.#sees('a still picture', picture);
  }

  async hears(): Promise<void> {
    await expect.poll(() => this.page.evaluate(listen, SILENCE_SECONDS), PATIENCE).toBe(true);
  }

  /** Whoever is alone in a room hears its tune. */
  async hearsNothing(): Promise<void> {
    await expect.poll(() => this.page.evaluate(listen, SILENCE_SECONDS), PATIENCE).toBe(false);
  }

  async hasOpen(...devices: ('camera' | 'microphone')[]): Promise<void> {
    await this.#findEarlyTracks();
    await expect.poll(() => this.page.evaluate(listOpenDevices), PATIENCE).toEqual(devices.toSorted());
  }

  /** A client that a link has started may open its devices before the journey has reached its page. */
  async #findEarlyTracks(): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page);
    const { result } = await session.send('Runtime.evaluate', { expression: 'MediaStreamTrack.prototype' });
    const { objects } = await session.send('Runtime.queryObjects', { prototypeObjectId: result.objectId! });
    const { exceptionDetails } = await session.send('Runtime.callFunctionOn', {
      objectId: objects.objectId,
      functionDeclaration: String(watchTracks),
      arguments: [{ objectId: objects.objectId }],
    });
    await session.detach();
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  }

  async #sees(expected: Awaited<ReturnType<typeof glance>>, picture: Picture): Promise<void> {
    const video = this.page.getByTestId(picture);
    await video.waitFor();
    await expect.poll(() => video.evaluate(glance), PATIENCE).toBe(expected);
  }
}

export function declineOffersToInvite() {
  const decline = () =>
    document
      .querySelector<HTMLElement>('[data-testid="invite-or-add-participants-modal"] .modal__footer button')
      ?.click();
  new MutationObserver(decline).observe(document.documentElement, { childList: true, subtree: true });
  decline();
}

async function start(server: PracticeServer, { isOfferedToInvite, ...options }: ClientOptions): Promise<Person> {
  const client = await startClient(server, options);
  onTestFinished(client.stop);
  await client.page.evaluate(watchDevices);
  if (!isOfferedToInvite) await client.page.evaluate(declineOffersToInvite);
  return new Person(client);
}

/** Starts a client that ends with the test, and waits until it can be called. */
export async function signIn(server: PracticeServer, login: Login, options?: StartOptions): Promise<Person> {
  const person = await start(server, { ...options, signedInAs: login });
  await person.isRegistered();
  return person;
}

/** A new installation, started by the link to a conference. It asks for a name, and then calls. */
export async function followLinkAsGuest(
  server: PracticeServer,
  conference: string,
  name = 'Greta',
  options?: StartOptions,
): Promise<Person> {
  const parameters = [`pelora://${server.url}/client?conference=${conference}`];
  const guest = await start(server, { ...options, parameters });
  await guest.page.getByRole('dialog').getByRole('textbox').fill(name);
  await guest.page.getByRole('dialog').getByRole('button', { name: 'Call', exact: true }).click();
  return guest;
}

/** `const { server, anna, ben } = await meetIn('3001', 'anna', 'ben')`, on a server of their own. */
export async function meetIn<Name extends Login>(conference: string, ...logins: Name[]) {
  const server = await startServer();
  const join = async (login: Name) => {
    const person = await signIn(server, login, { parameters: [`pelora://${conference}`] });
    await person.isInCallWith(conference);
    return [login, person];
  };
  return { server, ...(Object.fromEntries(await Promise.all(logins.map(join))) as Record<Name, Person>) };
}
