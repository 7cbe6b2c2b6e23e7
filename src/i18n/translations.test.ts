/*
 * Compares the text files of the three languages with each other, then looks texts up through `tr`
 * and `translate` to check placeholders, plural forms, writing direction and French spelling. All
 * tests share one `translations` object, whose language and spare texts outlast a test, so those
 * that depend on a language choose it first.
 */
import { autorun } from 'mobx';
import { beforeEach, describe, expect, it } from 'vitest';
import { bidiIsolate } from '../text/bidi';
import { ar } from './ar';
import { en } from './en';
import { fr } from './fr';
import { ar as spareAr } from './spare/ar';
import { en as spareEn } from './spare/en';
import { fr as spareFr } from './spare/fr';
import type { Text } from './texts';
import { type LanguageCode, tr, translate, translations, withColon } from './translations';

describe('texts in three languages', () => {
  const placeholders = (text: string) => text.match(/@\w+/g) ?? [];
  const formsOf = (text: Text) => (typeof text === 'string' ? [text] : Object.values(text));
  // Takes the form listed last, which is `other` only if the texts list it at the end. Special
  // forms aren't compared, as they may spell out the number: the Arabic text for one day has no
  // digit.
  const usualForm = (text: Text) => formsOf(text).at(-1) ?? '';
  const english: Record<string, Text> = { ...en, ...spareEn };
  const others = { Arabic: { ...ar, ...spareAr }, French: { ...fr, ...spareFr } };

  it.each(Object.entries(others))(
    '%s has a single-line text for every key, with the same placeholders and in the same order as in English',
    (_, texts) => {
      expect(Object.keys(texts)).toEqual(Object.keys(english));
      const faulty = Object.entries(texts).filter(
        ([key, text]) =>
          formsOf(text).some((form) => form.trim() === '' || /[\n<>]/.test(form)) ||
          placeholders(usualForm(text)).join() !==
            placeholders(usualForm(english[key] ?? '')).join(),
      );
      // The word after "@" is part of the sentence, so it is translated too.
      expect(faulty.map(([key]) => key)).toEqual(['settings_mute_name_mentions_subtitle']);
    },
  );

  it.each([
    ['screens', en],
    ['servers', spareEn],
  ])('the keys for %s are in alphabetical order', (_, texts) => {
    // `Object.keys` returns a new array on each call, so sorting one doesn't reorder the other.
    expect(Object.keys(texts)).toEqual(Object.keys(texts).sort());
  });

  it('French texts always use the same word for a room', () => {
    const texts = Object.values(others.French).flatMap(formsOf);
    expect(texts.filter((text) => /\bsalles?\b/i.test(text))).toEqual([]);
  });
});

describe('looking up a text', () => {
  beforeEach(() => translations.use('en'));

  // Keys must match exactly, including a trailing space. "constructor" is a property that plain
  // objects inherit, and must not be found as a text.
  it.each<[LanguageCode, string, string]>([
    ['ar', 'Users ', 'المستخدمون '],
    ['ar', 'Users', 'Users'],
    ['ar', 'err_name_deleted', 'تم حذف هذا الاسم من النظام'],
    ['fr', 'err_name_deleted', 'This name has been deleted from the system'],
    ['fr', 'cancel', 'Annuler'],
    ['fr', 'constructor', 'constructor'],
  ])('in %s, the text for the key "%s" is "%s"', async (language, key, text) => {
    await translations.use(language);
    // The first key that no screen uses loads the texts for all such keys.
    await expect.poll(() => translate(key)).toBe(text);
  });

  it('inserts values into a text without mixing up writing directions, and keeps placeholders without a value', () => {
    expect(tr('backgammon_on_bar', { a: 12, b: '' })).toBe('Bar A:12 B:');
    expect(tr('backgammon_on_bar', { a: '$& @b', b: 'Hi' })).toBe(
      'Bar A:\u2068$& @b\u2069 B:\u2068Hi\u2069',
    );
    expect(tr('version_label')).toBe('Version : @version');
  });

  it('keeps the "#" in front of its number, even in Arabic', async () => {
    expect(tr('panel_number_is', { id: 42 })).toBe('Account #42');
    await translations.use('ar');
    expect(tr('panel_number_is', { id: 42 })).toBe('لوحة \u2068#42\u2069');
  });

  it.each<[LanguageCode, readonly string[]]>([
    ['en', ['0 days left', '1 day left', '2 days left', '5 days left', '11 days left']],
    [
      'fr',
      ['Encore 0 jour', 'Encore 1 jour', 'Encore 2 jours', 'Encore 5 jours', 'Encore 11 jours'],
    ],
    ['ar', ['تبقّى 0 يوم', 'تبقّى يوم واحد', 'تبقّى يومان', 'تبقّى 5 أيام', 'تبقّى 11 يوماً']],
  ])('uses the right plural forms in %s', async (language, texts) => {
    await translations.use(language);
    // In Arabic, these five numbers fall into the plural categories zero, one, two, few and many.
    // French uses the singular for 0 as well as 1.
    expect([0, 1, 2, 5, 11].map((days) => tr('owned_days_left', { days }))).toEqual(texts);
  });
});

it.each<[LanguageCode, string]>([
  ['en', 'Users:'],
  ['fr', 'Utilisateurs\u00a0:'],
])('in %s, labels end with a colon that has the correct spacing', async (language, label) => {
  await translations.use(language);
  expect(withColon(tr('users'))).toBe(label);
});

describe('in French', () => {
  beforeEach(() => translations.use('fr'));

  // Decomposing the names turns "É" into "E" plus an accent and "𝓞" into "O", so both count as
  // vowels. A "Y" counts only before a consonant.
  it.each([
    ['d’', 'Ali Émilie ÉLODIE œuf Yves 𝓞𝓶𝓪𝓻'],
    ['de ', 'Sara Hassan Yasmine 7up علي 🌹Ali'],
  ])('writes "%s" before the names %s', (of, names) => {
    for (const name of names.split(' ')) {
      expect(tr('ludo_turn_of', { name })).toBe(`Au tour ${of}\u2068${name}\u2069`);
    }
    // `tr` passes this already isolated name through `bidiIsolate` again, and the vowel must still
    // be found behind the marks.
    expect(tr('ludo_turn_of', { name: bidiIsolate('Ali') })).toContain('d’');
  });

  it("adds non-breaking spaces to the app's texts, but not to what users wrote", () => {
    // Both "de Ali" and the space before "?" would change in one of the app's own texts.
    const text = 'Tour de Ali ?';
    expect(tr('announcement_from', { label: 'Avis', actor: 'Sara', text })).toBe(
      `\u2068Avis\u2069 • \u2068Sara\u2069\u00a0: \u2068${text}\u2069`,
    );
    expect(tr('edit_profile_entry_fx_hint')).toContain('«\u00a0Enregistrer\u00a0»');
  });
});

describe('switching the language', () => {
  it('updates all texts on the screen', async () => {
    await translations.use('en');
    const shown: string[] = [];
    const stop = autorun(() => shown.push(tr('cancel')));
    await translations.use('ar');
    stop();
    // Language and texts are replaced together, so the switch causes exactly one more run, with no
    // mixed state in between.
    expect(shown).toEqual(['Cancel', 'إلغاء']);
  });

  it('applies the last chosen language, whichever file loads last', async () => {
    // The calls are numbered in this order, so a result that arrives after that of a later call is
    // dropped.
    await Promise.all([translations.use('fr'), translations.use('ar'), translations.use('en')]);
    expect(translations.language).toBe('en');
  });
});
