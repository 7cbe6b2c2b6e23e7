import { afterEach, expect, test } from 'vitest';
import { INSIDE } from '../model/join_state';
import { model } from '../model/model';
import { roomAccent } from './room_accent';

afterEach(() => model.resetRoom());

test('buttons have the room color inside a room, and the app color outside', () => {
  const accent = () => Reflect.get(roomAccent(), '--accent');
  const app = accent();
  model.roomColor = '#1F4E9E';
  expect(accent()).toBe(app);
  model.room.joinState = INSIDE;
  expect(accent()).toBe('#1F4E9E');
  model.resetRoom();
  expect(accent()).toBe(app);
});
