import { beforeEach, expect, test } from 'vitest';
import type { BoxValue } from '../../../../platform/boxes';
import { type FakePlatform, fakePlatform } from '../../../../platform/fake/fake_platform';
import { usePlatform } from '../../../../platform/platform';
import { AvatarStore, type LoginProfile } from './avatar_store';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  usePlatform(device);
});

function profile(name: string, more: Partial<LoginProfile> = {}): LoginProfile {
  return { name, avatar: 3, passRoom: 'jasmine', passName: ' falcon ', loginType: '3', ...more };
}

/** All that somebody with the device's files could read. */
function readable(): string {
  const { content, writes } = device.boxes.box('login_store');
  return JSON.stringify([[...content], writes]);
}

test('keeps profiles with their passwords, which stand in the secret box alone', async () => {
  await AvatarStore.saveProfileExtended(profile('Falcon'));
  await AvatarStore.saveLastProfile(profile('Falcon', { passRoom: 'lily' }));

  expect(await AvatarStore.loadProfiles()).toEqual([profile('Falcon')]);
  expect(await AvatarStore.loadLastProfile()).toEqual(profile('Falcon', { passRoom: 'lily' }));
  expect(readable()).toContain('Falcon');
  expect(readable()).not.toMatch(/jasmine|falcon |lily/);
});

test('a name is saved once, the newest first, and letter case counts', async () => {
  for (const name of ['Falcon', 'falcon', 'Noura']) {
    await AvatarStore.saveProfileExtended(profile(name));
  }
  await AvatarStore.saveProfileExtended(profile('Falcon', { passRoom: 'new' }));
  const profiles = await AvatarStore.loadProfiles();
  expect(profiles.map(({ name }) => name)).toEqual(['Falcon', 'Noura', 'falcon']);
  expect(profiles[0]?.passRoom).toBe('new');
});

test('a removed profile takes its passwords along', async () => {
  await AvatarStore.saveProfileExtended(profile('Falcon'));
  await AvatarStore.saveProfileExtended(profile('Noura', { passRoom: 'other' }));
  await AvatarStore.removeProfileAt(1);
  await AvatarStore.removeProfileAt(7);
  expect(await AvatarStore.loadProfiles()).toEqual([profile('Noura', { passRoom: 'other' })]);
  const secrets = device.boxes.secretBox('login_store').content;
  expect(JSON.stringify([...secrets])).not.toContain('jasmine');
});

test('moves the passwords of earlier versions out of the readable records', async () => {
  const box = device.boxes.box('login_store');
  const old = { name: 'Falcon', avatar: 60, passRoom: 'jasmine', passName: 'f', loginType: '2' };
  const moved = { ...old, avatar: 0 };
  box.content.set('last_profile', old);
  box.content.set('profiles', [old, { name: 'Noura' }, 'broken']);
  expect(await AvatarStore.loadLastProfile()).toEqual(moved);

  await AvatarStore.ensureReady();

  expect(readable()).not.toContain('jasmine');
  expect(await AvatarStore.loadLastProfile()).toEqual(moved);
  expect(await AvatarStore.loadProfiles()).toEqual([
    moved,
    { name: 'Noura', avatar: 0, passRoom: '', passName: '', loginType: '1' },
  ]);
});

test('passwords that the device cannot move yet are not lost', async () => {
  const old = { name: 'Falcon', passRoom: 'jasmine' };
  device.boxes.box('login_store').content.set('last_profile', old);
  device.boxes.secretBox('login_store').failure = new Error('full');
  await AvatarStore.ensureReady().catch(() => {});
  expect(device.boxes.box('login_store').read('last_profile')).toEqual(old);
});

test.each<[string, BoxValue]>([
  ['nothing', null],
  ['a text', 'Falcon'],
  ['a list', ['Falcon']],
])('a last profile that is %s counts as none', async (_, value) => {
  device.boxes.box('login_store').content.set('last_profile', value);
  expect(await AvatarStore.loadLastProfile()).toBeNull();
});
