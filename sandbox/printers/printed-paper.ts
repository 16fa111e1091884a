/** A piece of paper as it left the printer. */
export interface PrintedPiece {
  /** Dots; 0 when nothing was drawn. */
  width: number;
  height: number;
  /** One bit a dot, each row in whole bytes, the leftmost dot in the highest bit. */
  bytes: Uint8Array;
  text: string;
  /** The printer cut the paper here. */
  cut: boolean;
}

/** Reads commands as a printer does. Fails where a printer would print garbage. */
export function printedPieces(commands: Uint8Array): PrintedPiece[] {
  // The opening characters tell the printer language; whatever matches none of the three label
  // forms is read as a receipt.
  const start = ascii(commands, 0, 8);
  if (start.startsWith('SIZE ')) return [sticker(commands, /BITMAP 0,0,(\d+),(\d+),0,$/, { inverted: true })];
  if (start.startsWith('! 0 ')) return [sticker(commands, /CG (\d+) (\d+) 0 0 $/, {})];
  if (start.startsWith('^XA')) return [hexadecimalSticker(commands)];
  return receipt(commands);
}

const ESC = 0x1b;
const GS = 0x1d;
const LINE_FEED = 0x0a;

function receipt(commands: Uint8Array): PrintedPiece[] {
  const pieces: PrintedPiece[] = [];
  let paper = new Paper();
  let at = 0;
  // Tests for undefined, not for falsy, because 0 is a proper byte in a command.
  const next = () => commands[at++] ?? fail('The commands end too soon.');
  // The low byte comes first: 0xc0 and 0 make 192.
  const nextPair = () => next() + 256 * next();
  while (at < commands.length) {
    const code = next();
    if (code === ESC) {
      const command = String.fromCharCode(next());
      if (command === 'J') paper.feed(next());
      else if (command === 'B') at += 2;
      else if (command !== '@') fail(`The printer does not know ESC ${command}.`);
    } else if (code === GS) {
      const command = String.fromCharCode(next());
      if (command === 'V') {
        next();
        pieces.push(paper.cut());
        paper = new Paper();
      } else if (command === 'v') {
        at += 2;
        const [rowBytes, rows] = [nextPair(), nextPair()];
        // Past the end, subarray gives fewer bytes without complaint; draw compares the length and
        // fails. Skipping by length also keeps command codes inside a picture from being read as
        // commands.
        paper.draw(commands.subarray(at, at + rowBytes * rows), rowBytes, rows);
        at += rowBytes * rows;
      } else fail(`The printer does not know GS ${command}.`);
    } else {
      // Text runs up to the next ESC or GS, or to the end. Its first byte was already taken by
      // next, hence the at - 1 below.
      const end = commands.findIndex((other, place) => place >= at && (other === ESC || other === GS));
      paper.write(commands.subarray(at - 1, end < 0 ? commands.length : end));
      at = end < 0 ? commands.length : end;
    }
  }
  // Paper left after the last cut counts as a piece only if something was drawn or written on it;
  // a feed alone does not.
  return paper.isBlank ? pieces : [...pieces, paper.piece(false)];
}

class Paper {
  private readonly rows: Uint8Array[] = [];
  private rowBytes = 0;
  private blankRows = 0;
  private text = '';

  get isBlank(): boolean {
    return !this.rows.length && !this.text;
  }

  draw(bytes: Uint8Array, rowBytes: number, rows: number): void {
    if (bytes.length !== rowBytes * rows) fail('A picture is shorter than it says.');
    this.rowBytes = Math.max(this.rowBytes, rowBytes);
    for (let row = 0; row < rows; row++) this.rows.push(bytes.subarray(row * rowBytes, (row + 1) * rowBytes));
  }

  feed(rows: number): void {
    // Blank rows are only counted and end up below all drawn rows, even when a picture follows the
    // feed.
    this.blankRows += rows;
  }

  write(bytes: Uint8Array): void {
    const unreadable = bytes.some(code => code < 0x20 && code !== LINE_FEED && code !== 0x0d);
    if (unreadable) fail('The printer got a picture where it expected text.');
    this.text += new TextDecoder().decode(bytes);
  }

  cut(): PrintedPiece {
    return this.piece(true);
  }

  piece(cut: boolean): PrintedPiece {
    // Without a picture the height is 0, however far the paper was fed.
    const height = this.rows.length ? this.rows.length + this.blankRows : 0;
    const bytes = new Uint8Array(this.rowBytes * height);
    // A row narrower than the widest one stays at the left, with zeros, which are blank dots, to
    // its right.
    for (const [index, row] of this.rows.entries()) bytes.set(row, index * this.rowBytes);
    return { width: this.rowBytes * 8, height, bytes, text: this.text, cut };
  }
}

/** A label printer's picture stands right after the command that tells its size. */
function sticker(commands: Uint8Array, picture: RegExp, { inverted = false }): PrintedPiece {
  const head = ascii(commands, 0, 200);
  // Tries ever longer beginnings until one ends exactly with the picture command, as the pattern's
  // $ demands. The picture's own bytes therefore never take part in the match.
  const size = Array.from(head, (_, end) => picture.exec(head.slice(0, end))).find(Boolean);
  if (!size) return fail('The sticker has no picture.');
  const [rowBytes, height] = [Number(size[1]), Number(size[2])];
  // One character stands for one byte in head, so a place in the text is also a place in the
  // commands.
  const start = size.index + size[0].length;
  const bytes = commands.slice(start, start + rowBytes * height);
  if (!/^\r\n(PRINT 1,1|FORM\r\nPRINT)\r\n$/.test(ascii(commands, start + bytes.length, 99)))
    fail('The sticker does not end as it should.');
  // Where the language marks blank dots with 1, the bits are turned round to match the other
  // pieces: 0x0F becomes 0xF0.
  return { width: rowBytes * 8, height, bytes: inverted ? bytes.map(byte => ~byte) : bytes, text: '', cut: false };
}

function hexadecimalSticker(commands: Uint8Array): PrintedPiece {
  // The \1 demands that both byte counts in the command be the same number.
  const [, count, rowBytes, digits = ''] =
    /\^GFA,(\d+),\1,(\d+),([0-9A-F]+)\^FS\^PQ1\^XZ$/.exec(ascii(commands, 0, commands.length)) ??
    fail('The sticker has no picture.');
  // Two digits make a byte, so "1F" becomes 31.
  const bytes = Uint8Array.from(digits.match(/../g) ?? [], pair => Number.parseInt(pair, 16));
  if (bytes.length !== Number(count)) fail('The picture is not as long as it says.');
  return { width: Number(rowBytes) * 8, height: bytes.length / Number(rowBytes), bytes, text: '', cut: false };
}

function ascii(bytes: Uint8Array, from: number, length: number): string {
  // Maps each byte to the character of the same code, unlike a UTF-8 decoder, which could join
  // several bytes into one.
  return Array.from(bytes.subarray(from, from + length), code => String.fromCharCode(code)).join('');
}

function fail(message: string): never {
  throw new Error(message);
}
