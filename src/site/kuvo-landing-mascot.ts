/*
 * Plays or rests the mascot by setting data-playing on its figure. The visitor's pause is read
 * from the session once, changed by the button, and joined in draw with what the motion helper
 * allows.
 */
import { labelButton } from '../shared/site/home-label';
import { followMotion } from '../shared/site/motion';
import { sessionPause } from '../shared/site/session-pause';

/** Lets the bird work at its till, or rest. The style sheet has the frames. */
export function startMascot(): void {
  const figure = document.querySelector<HTMLElement>('.kuvo-counter-mascot');
  const button = document.querySelector<HTMLElement>('[data-kuvo-motion-toggle]');
  if (!figure || !button) return;
  const pause = sessionPause('kuvo-mascot-paused');
  let isPaused = pause.read();
  // Drawing reads this constant, so the first draw() below comes after it is set.
  const motion = followMotion(figure, 0.05, draw, { seenAtFirst: true });

  function draw(): void {
    figure!.dataset.playing = String(!isPaused && motion.allowed());
    button!.hidden = motion.unwanted();
    // The label names what a press will do, not the present state.
    labelButton(button!, isPaused ? 'mascot.play' : 'mascot.pause');
    button!.querySelector<HTMLElement>('[data-kuvo-pause]')!.hidden = isPaused;
    button!.querySelector<HTMLElement>('[data-kuvo-play]')!.hidden = !isPaused;
  }

  button.addEventListener('click', () => {
    isPaused = !isPaused;
    pause.write(isPaused);
    draw();
  });
  draw();
}
