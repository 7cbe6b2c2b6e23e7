/*
 * Checks how the direction helpers pick right-to-left or left-to-right, and the `lang` value, from
 * the interface language and a text's first letter. The language, the room model and the platform
 * are module-level state that outlives a single test, so each test picks its language before it
 * reads a result. Nothing is rendered: the tests compare the returned values directly.
 */
import { expect, test } from 'vitest';
import { newMember } from '../model/members';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { bidiIsolate } from '../text/bidi';
import { dirAndLang, direction } from './direction';
import { translations } from './translations';

test('the interface is right-to-left only in Arabic', async () => {
  const directions = [];
  for (const language of ['ar', 'fr', 'en'] as const) {
    // The getters of `direction` read the language on every access, so the switch must finish
    // before `current` is read.
    await translations.use(language);
    directions.push(direction.current);
  }
  expect(directions).toEqual(['rtl', 'ltr', 'ltr']);
});

// The first letter that counts decides, after isolated parts, links and leading names are dropped.
// "SARA, ABU ALI, …" needs two rounds: one removes "SARA" and its comma, the next "ABU ALI", which
// leaves Arabic. "Abu Ali" wins as the longest matching start, while "Abu" alone is no member and
// stays, giving "ltr". A name after the first word, as in the second case, is not skipped. A bare
// link leaves nothing, so the whole text is searched again and its "h" gives "ltr".
test.each([
  ['Hello سلمى, how are you today?', 'ltr'],
  ['قالت Sara مرحبا بكم', 'rtl'],
  ['Are you coming? أنا جاهز والله', 'ltr'],
  ['SARA,أنا جاهز', 'rtl'],
  ['SARA, ABU ALI, أنا جاهز', 'rtl'],
  ['Abu Ali كيف الحال؟', 'rtl'],
  ['Abu كيف الحال؟', 'ltr'],
  ['Well, أنا جاهز', 'ltr'],
  ['عبد الرحمن joined', 'rtl'],
  [`${bidiIsolate('عبد الرحمن الدوسري')} was muted`, 'ltr'],
  ['https://example.com/a/long/address شاهد', 'rtl'],
  ['https://example.com/', 'ltr'],
  ['@Sara كيف الحال؟', 'rtl'],
  [' 123 é ', 'rtl'],
])('the text direction of "%s" is %s', async (text, expected) => {
  // With Arabic the fallback is "rtl", so an "ltr" result can only come from a letter in the text.
  // The case " 123 é " relies on the fallback, because "é" is outside the letter ranges that are
  // searched.
  await translations.use('ar');
  setPlatform(fakePlatform());
  model.room.members.add({ ...newMember(7), nickname: 'Sara' });
  model.room.members.add({ ...newMember(8), nickname: 'Abu Ali' });
  // Sara leaves before the check, so the cases that start with her name also prove that past
  // members are still recognised. Abu Ali stays and covers present members.
  model.room.members.remove(7);
  expect(dirAndLang(text).dir).toBe(expected);
});

test("screen readers read Latin text in the user's language, or in English for Arabic users", async () => {
  const languages = [];
  for (const language of ['ar', 'fr', 'en'] as const) {
    await translations.use(language);
    // The three texts stand for Arabic letters, Latin letters and no letters. "12:30" still gets a
    // fallback `dir`, but its `lang` stays undefined because no letter was found.
    languages.push(['سلمى', 'Salma', '12:30'].map((text) => dirAndLang(text).lang));
  }
  // One row per interface language, one column per text. Only the Latin column changes: under
  // Arabic it becomes "en", otherwise it is the interface language itself.
  expect(languages).toEqual([
    ['ar', 'en', undefined],
    ['ar', 'fr', undefined],
    ['ar', 'en', undefined],
  ]);
});

test('each line of a text field has its own direction, and an empty field has that of the interface', async () => {
  // An Arabic interface makes the default "rtl", so the "ltr" expected for "050 1" must come from
  // the number rule and not from the default.
  await translations.use('ar');
  const fields = ['', 'Hello\n123', 'مرحبا\nHello', 'مرحبا\n\nشكرا', '050 1', 'رقمي\n050 1'];
  // Lines without a direction are dropped before the rest are compared, so the blank line between
  // two Arabic lines still gives "rtl". In the last field the Arabic line gives "rtl" and the
  // number line "ltr", and two different directions become "auto". `forField` can be passed to
  // `map` unbound because it refers to `direction` by name and not through `this`.
  expect(fields.map(direction.forField)).toEqual(['rtl', 'ltr', 'auto', 'rtl', 'ltr', 'auto']);
});
