/*
 * Checks the CSS variables for a room's color, through the shared model and directly from a given
 * color.
 */
import { afterEach, expect, test } from 'vitest';
import { INSIDE } from '../model/join_state';
import { model } from '../model/model';
import { accentOf, roomAccent } from './room_accent';

afterEach(() => model.resetRoom());

test("main buttons have the room's color only while the user is in the room", () => {
  expect(roomAccent()).toEqual({});
  model.roomColor = '#1F4E9E';
  expect(roomAccent()).toEqual({});
  model.room.joinState = INSIDE;
  expect(roomAccent()).toMatchObject({ '--accent': '#1F4E9E', '--main-button': 'var(--accent)' });
  model.resetRoom();
  expect(roomAccent()).toEqual({});
});

test('buttons and selected items are visible on white in a white room', () => {
  // White has a contrast of 1 to itself, so it is darkened to at least 1.15 for surfaces and 1.08
  // for selections.
  expect(accentOf('#FFFFFF')).toMatchObject({ '--accent': '#E6E6E6', '--accent-wash': '#F2F2F2' });
});
