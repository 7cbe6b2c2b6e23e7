/*
 * Takes one `CropView` through a series of moves and zooms, so later expectations depend on the
 * earlier steps.
 */
import { expect, test } from 'vitest';
import { CropView } from './crop_view';

test('the visible area has the chosen aspect ratio and stays within the picture', () => {
  const view = new CropView({ width: 900, height: 600 });
  expect(view.area).toEqual({ x: 0, y: 0, width: 900, height: 600 });

  view.setAspectRatio(1);
  expect(view.area).toEqual({ x: 150, y: 0, width: 600, height: 600 });

  view.zoomTo(2);
  view.move(-0.5, 0.25);
  expect(view.area).toEqual({ x: 450, y: 75, width: 300, height: 300 });

  view.move(-10, 0);
  expect(view.area.x).toBe(600);
  // The overshoot is forgotten: 0.1 of the 300-pixel frame leads straight from 600 to 570.
  view.move(0.1, 0);
  expect(view.area.x).toBe(570);

  view.zoomTo(0.1);
  expect(view.area).toEqual({ x: 300, y: 0, width: 600, height: 600 });
});
