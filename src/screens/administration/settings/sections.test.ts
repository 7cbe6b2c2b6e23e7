/*
 * Renders each section with a proxy that records which settings are read, and compares them with
 * the settings that the section saves.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../../model/room_settings';
import { TestRoom } from '../../../session/testing';
import type { RoomSettingsEditor } from './room_settings_editor';
import { SECTIONS, settingsOf } from './sections';

const WRITABLE = SECTIONS.flatMap(({ section }) => settingsOf(section));

test.each(SECTIONS)(
  'the section $section shows the settings that it saves',
  ({ section, Content }) => {
    new TestRoom();
    const shown = new Set<string | symbol>();
    // The message for people at the door is rendered only if the lock isn't 'open', so another
    // value is needed for that field to be read.
    const settings: RoomSettings = { ...DEFAULT_ROOM_SETTINGS, lock: 'door' };
    const values = new Proxy(settings, {
      get(target, field) {
        shown.add(field);
        return Reflect.get(target, field);
      },
    });
    const editor = { values, known: values } as unknown as RoomSettingsEditor;
    renderToStaticMarkup(createElement(Content, { editor }));
    // Filtering restores the table's order, whatever order the controls read in.
    expect(WRITABLE.filter((setting) => shown.has(setting))).toEqual(settingsOf(section));
  },
);
