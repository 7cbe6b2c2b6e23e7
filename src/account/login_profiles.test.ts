/*
 * Runs loginProfiles on a new fake device for each test, and checks both what it returns and what
 * it leaves in the storage. Profile records and passwords are kept in two areas with the same
 * name, one plain and one encrypted, and are joined again on loading. Tests that simulate an
 * account write a session to the auth_box area, because the session decides which profiles are
 * visible.
 */
import { beforeEach, expect, test } from 'vitest';
import type { StoredValue } from '../platform/device_storage';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { type LoginProfile, loginProfiles } from './login_profiles';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

/**
 * Login type '3' with serverNameId 0 lets loading look up the id by nickname among the saved
 * server names.
 */
function profile(name: string, more: Partial<LoginProfile> = {}): LoginProfile {
  return {
    name,
    avatar: 3,
    roomPasswords: { 7: 'jasmine' },
    accountPasswords: {},
    namePassword: ' falcon ',
    loginType: '3',
    serverNameId: 0,
    ...more,
  };
}

/** Returns everything that somebody with access to the device's files could read. */
function unencryptedContent(): string {
  // The log of writes is included, so that a password counts as exposed even if a later write
  // replaced it.
  const { content, writes } = device.storage.area('login_store');
  return JSON.stringify([[...content], writes]);
}

test('saves profiles with their passwords, and encrypts the passwords', async () => {
  await loginProfiles.saveProfile(profile('Falcon'));
  await loginProfiles.saveLastProfile(profile('Falcon', { roomPasswords: { 7: 'lily' } }));

  expect(await loginProfiles.loadProfiles()).toEqual([profile('Falcon')]);
  expect(await loginProfiles.loadLastProfile()).toEqual(
    profile('Falcon', { roomPasswords: { 7: 'lily' } }),
  );
  expect(unencryptedContent()).toContain('Falcon');
  // The pattern 'falcon ' has a small letter and a trailing space, so it matches the name password
  // but not the profile name Falcon.
  expect(unencryptedContent()).not.toMatch(/jasmine|falcon |lily/);
});

test('saving a login profile again updates it and moves it to the front; profile names are case-sensitive', async () => {
  for (const name of ['Falcon', 'falcon', 'Noura']) {
    await loginProfiles.saveProfile(profile(name));
  }
  await loginProfiles.saveProfile(profile('Falcon', { roomPasswords: { 8: 'new' } }));
  const profiles = await loginProfiles.loadProfiles();
  // The loop leaves Noura, falcon, Falcon, newest first. Saving Falcon again takes it from the end
  // to the front, and falcon stays a separate profile.
  expect(profiles.map(({ name }) => name)).toEqual(['Falcon', 'Noura', 'falcon']);
  expect(profiles[0]?.roomPasswords).toEqual({ 7: 'jasmine', 8: 'new' });
});

test('changing a room password updates it only in login profiles that contain the old one for that room', async () => {
  const roomPasswords = { 7: 'jasmine', 8: 'jasmine' };
  await loginProfiles.saveProfile(profile('Falcon', { roomPasswords }));
  await loginProfiles.saveLastProfile(profile('Noura', { roomPasswords: { 7: 'lily' } }));
  await loginProfiles.replaceRoomPassword('7', 'jasmine', 'rose');
  const kept = [await loginProfiles.loadLastProfile(), ...(await loginProfiles.loadProfiles())];
  // Noura keeps 'lily' because it isn't the old password, and room 8 keeps 'jasmine' although it
  // equals the old password of room 7.
  expect(kept.map((one) => one?.roomPasswords)).toEqual([
    { 7: 'lily' },
    { 7: 'rose', 8: 'jasmine' },
  ]);
});

test('removing a profile deletes its passwords', async () => {
  await loginProfiles.saveProfile(profile('Falcon'));
  await loginProfiles.saveProfile(profile('Noura', { roomPasswords: { 7: 'other' } }));
  // Noura was saved last and is at index 0, so index 1 is Falcon. Index 7 doesn't exist, and
  // removing it changes nothing.
  await loginProfiles.removeProfileAt(1);
  await loginProfiles.removeProfileAt(7);
  expect(await loginProfiles.loadProfiles()).toEqual([
    profile('Noura', { roomPasswords: { 7: 'other' } }),
  ]);
  // Looks into the encrypted area itself, because a leftover entry would not show up in the loaded
  // profiles.
  const secrets = device.storage.encryptedArea('login_store').content;
  expect(JSON.stringify([...secrets])).not.toContain('jasmine');
});

test("signing out hides login profiles with the account's names and deletes their passwords; signing in shows them again", async () => {
  const signIn = (id: string) =>
    device.storage.encryptedArea('auth_box').write('session', { id, token: 'T' });
  const shown = async () => {
    const profiles = await loginProfiles.loadProfiles();
    return [await loginProfiles.loadLastProfile(), ...profiles].map((one) => one?.name);
  };
  await signIn('1');
  // The names must be stored before signing out, since Falcon is saved with serverNameId 0 and
  // gets 55 by its nickname when it is read.
  await loginProfiles.saveServerNames([{ nameId: 55, title: 'Falcon' }]);
  const falcon = profile('Falcon', { roomPasswords: {}, accountPasswords: { 7: 'rose' } });
  await loginProfiles.saveProfile(falcon);
  await loginProfiles.saveProfile(profile('Guest', { loginType: '1' }));
  await loginProfiles.saveLastProfile(falcon);
  expect(await loginProfiles.findServerName('falcon')).toMatchObject({ nameId: 55 });

  await loginProfiles.dropAccountPasswords('1');
  await device.storage.encryptedArea('auth_box').remove('session');
  expect(await shown()).toEqual([undefined, 'Guest']);
  // The null for room 7 replaces the account password 'rose' and marks it as deleted. The name
  // password is emptied because the profile uses the protected name 55.
  const cleared = { passRoom: { 7: null }, passAccount: {}, passName: '' };
  expect(Object.fromEntries(device.storage.encryptedArea('login_store').content)).toEqual({
    last_profile: cleared,
    'profile/Falcon': cleared,
    'profile/Guest': { passRoom: { 7: 'jasmine' }, passAccount: {}, passName: ' falcon ' },
  });

  await signIn('2');
  // Signing out has removed the first account's list of names, so the second account can't match
  // against it.
  expect(await loginProfiles.findServerName('falcon')).toBeUndefined();
  await loginProfiles.saveProfile(profile('Moon', { serverNameId: 66 }));
  expect(await shown()).toEqual([undefined, 'Moon', 'Guest']);
  // Falcon is already marked with account 1 and keeps that mark, while Moon is now marked with
  // account 2.
  await loginProfiles.dropAccountPasswords('2');

  await signIn('1');
  // The first Falcon is the last profile, and the others are the saved ones. Moon is left out
  // because it belongs to account 2.
  expect(await shown()).toEqual(['Falcon', 'Guest', 'Falcon']);
  // The list of names is gone, so 55 comes from the profile's own record, where it was saved with
  // the owner's id.
  expect(await loginProfiles.loadLastProfile()).toMatchObject({
    serverNameId: 55,
    namePassword: '',
  });
});

test.each<[string, StoredValue]>([
  ['null', null],
  ['a string', 'Falcon'],
  ['a list', ['Falcon']],
])('ignores the last login profile if the stored value is %s', async (_, value) => {
  // Sets the content directly, because saveLastProfile would store a proper record or remove it.
  device.storage.area('login_store').content.set('last_profile', value);
  expect(await loginProfiles.loadLastProfile()).toBeNull();
});
