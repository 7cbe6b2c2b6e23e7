import { makeAutoObservable } from 'mobx';

interface Size {
  readonly width: number;
  readonly height: number;
}

interface Area extends Size {
  readonly x: number;
  readonly y: number;
}

/** The maximum zoom factor. */
export const MAX_ZOOM = 4;

/**
 * The part of a picture that is visible through a frame. The user can move and zoom the picture
 * behind the frame.
 */
export class CropView {
  /** Width divided by height. */
  aspectRatio: number;
  zoom = 1;
  private center: { readonly x: number; readonly y: number };

  constructor(readonly picture: Size) {
    this.aspectRatio = picture.width / picture.height;
    this.center = { x: picture.width / 2, y: picture.height / 2 };
    makeAutoObservable(this, { picture: false });
  }

  /** The visible part, in pixels of the picture. It never extends beyond the picture's edges. */
  get area(): Area {
    const { picture, aspectRatio, zoom, center } = this;
    const width = Math.min(picture.width, picture.height * aspectRatio) / zoom;
    const height = width / aspectRatio;
    return {
      x: clamp(center.x - width / 2, 0, picture.width - width),
      y: clamp(center.y - height / 2, 0, picture.height - height),
      width,
      height,
    };
  }

  setAspectRatio(aspectRatio: number): void {
    this.aspectRatio = aspectRatio;
  }

  zoomTo(zoom: number): void {
    this.clampCenter();
    this.zoom = clamp(zoom, 1, MAX_ZOOM);
  }

  /** Moves the picture by fractions of the frame's width and height. */
  move(right: number, down: number): void {
    this.clampCenter();
    const { width, height } = this.area;
    this.center = { x: this.center.x - right * width, y: this.center.y - down * height };
    this.clampCenter();
  }

  /**
   * Moves the center back to that of the visible area. Without this, a user who has dragged beyond
   * the picture's edge would have to drag back just as far before the picture moves again.
   */
  private clampCenter(): void {
    const { x, y, width, height } = this.area;
    this.center = { x: x + width / 2, y: y + height / 2 };
  }
}

function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(value, max));
}
