interface ViewportSize {
  width: number;
  height: number;
}

/** By so much the page shrinks at least when the system's keyboard is up. */
const KEYBOARD_HEIGHT = 60;

/** The tallest view at the present width: the one without the system's keyboard. */
let full: ViewportSize | undefined;

export function followViewport(): void {
  const measure = () => {
    const now = currentViewport();
    if (!full || now.width !== full.width || now.height > full.height) full = now;
  };
  measure();
  addEventListener('resize', measure);
  visualViewport?.addEventListener('resize', measure);
}

export function fullViewport(): ViewportSize {
  return full ?? currentViewport();
}

/** False also when the tablet was turned since. */
export function isStillFull({ width, height }: ViewportSize): boolean {
  const now = currentViewport();
  return now.width === width && height - now.height < KEYBOARD_HEIGHT;
}

function currentViewport(): ViewportSize {
  return {
    width: Math.round(visualViewport?.width ?? innerWidth),
    height: Math.min(innerHeight, visualViewport?.height ?? innerHeight),
  };
}
