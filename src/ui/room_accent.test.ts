import { afterEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { INSIDE } from '../model/standing';
import { roomAccent } from './room_accent';

afterEach(() => model.resetRoom());

test('buttons have the colour of the room inside, and outside always that of the app', () => {
  const accent = () => Reflect.get(roomAccent(), '--accent');
  const app = accent();
  model.roomColor = '#1F4E9E';
  expect(accent()).toBe(app);
  model.room.standing = INSIDE;
  expect(accent()).toBe('#1F4E9E');
  model.resetRoom();
  expect(accent()).toBe(app);
});
