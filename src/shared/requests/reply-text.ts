const LONGEST_SILENCE_S = 6;

/**
 * The text of a reply, which may take as long as it likes, but fails once nothing more comes: on a poor line an answer can stop
 * on its way without an end.
 */
export async function replyText({ body }: Response): Promise<string> {
  const reader = body?.getReader();
  if (!reader) return '';
  const decoder = new TextDecoder();
  let text = '';
  let silence = 0;
  let clock: ReturnType<typeof setTimeout>;
  // Counted second by second: a page that was busy, or asleep, has only not listened.
  const listen = () => {
    silence += 1;
    if (silence >= LONGEST_SILENCE_S) void reader.cancel();
    else clock = setTimeout(listen, 1000);
  };
  clock = setTimeout(listen, 1000);
  try {
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      text += decoder.decode(part.value, { stream: true });
      silence = 0;
    }
  } finally {
    clearTimeout(clock);
  }
  if (silence >= LONGEST_SILENCE_S) throw new TypeError('The connection was lost.');
  return text;
}
