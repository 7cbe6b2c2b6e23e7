import { beforeEach, expect, test } from 'vitest';
import type { BoxValue } from '../platform/boxes';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { type LoginProfile, loginProfiles } from './login_profiles';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  usePlatform(device);
});

function profile(name: string, more: Partial<LoginProfile> = {}): LoginProfile {
  return {
    name,
    avatar: 3,
    roomPassword: 'jasmine',
    namePassword: ' falcon ',
    loginType: '3',
    serverNameId: 0,
    ...more,
  };
}

/** All that somebody with the device's files could read. */
function readable(): string {
  const { content, writes } = device.boxes.box('login_store');
  return JSON.stringify([[...content], writes]);
}

test('keeps profiles with their passwords, which stand in the secret box alone', async () => {
  await loginProfiles.saveProfile(profile('Falcon'));
  await loginProfiles.saveLastProfile(profile('Falcon', { roomPassword: 'lily' }));

  expect(await loginProfiles.loadProfiles()).toEqual([profile('Falcon')]);
  expect(await loginProfiles.loadLastProfile()).toEqual(
    profile('Falcon', { roomPassword: 'lily' }),
  );
  expect(readable()).toContain('Falcon');
  expect(readable()).not.toMatch(/jasmine|falcon |lily/);
});

test('a name is saved once, the newest first, and letter case counts', async () => {
  for (const name of ['Falcon', 'falcon', 'Noura']) {
    await loginProfiles.saveProfile(profile(name));
  }
  await loginProfiles.saveProfile(profile('Falcon', { roomPassword: 'new' }));
  const profiles = await loginProfiles.loadProfiles();
  expect(profiles.map(({ name }) => name)).toEqual(['Falcon', 'Noura', 'falcon']);
  expect(profiles[0]?.roomPassword).toBe('new');
});

test('a removed profile takes its passwords along', async () => {
  await loginProfiles.saveProfile(profile('Falcon'));
  await loginProfiles.saveProfile(profile('Noura', { roomPassword: 'other' }));
  await loginProfiles.removeProfileAt(1);
  await loginProfiles.removeProfileAt(7);
  expect(await loginProfiles.loadProfiles()).toEqual([profile('Noura', { roomPassword: 'other' })]);
  const secrets = device.boxes.secretBox('login_store').content;
  expect(JSON.stringify([...secrets])).not.toContain('jasmine');
});

test('an account that is signed out leaves neither its names nor their logins', async () => {
  await device.boxes.secretBox('auth_box').write('session', { token: 'T' });
  await loginProfiles.saveServerNames([{ nameId: 55, title: 'Falcon' }]);
  await loginProfiles.saveProfile(profile('Falcon'));
  await loginProfiles.saveProfile(profile('Guest', { loginType: '1' }));
  expect(await loginProfiles.findServerName('falcon')).toMatchObject({ nameId: 55 });
  await loginProfiles.forgetServerNames();
  expect(await loginProfiles.findServerName('falcon')).toBeUndefined();
  expect((await loginProfiles.loadProfiles()).map(({ name }) => name)).toEqual(['Guest']);
});

test.each<[string, BoxValue]>([
  ['nothing', null],
  ['a text', 'Falcon'],
  ['a list', ['Falcon']],
])('a last profile that is %s counts as none', async (_, value) => {
  device.boxes.box('login_store').content.set('last_profile', value);
  expect(await loginProfiles.loadLastProfile()).toBeNull();
});
