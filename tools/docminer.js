// The program that reads documents, asked as the launcher asks it.
const { spawn } = require('node:child_process');
const { once } = require('node:events');
const { extname } = require('node:path');

const PICTURES = ['.bmp', '.exr', '.gif', '.jp2', '.jpeg', '.jpg', '.png', '.tif', '.tiff', '.webp'];

/** What the launcher sends for a file that a person asks for. */
function requestFor(file) {
  const path = { Text: file };
  const extension = extname(file).toLowerCase();
  if (extension === '.pdf') {
    return { Pdf: { path, options: { ocr_only: false, ocr_max_pages: 1000, interactive: true } } };
  }
  if (PICTURES.includes(extension)) {
    const options = { level: 'Accurate', background: false, allow_cloud_download: true, skip_undecodable: false };
    return { OcrImage: { path, options } };
  }
  return { Document: { path } };
}

class Docminer {
  #process;
  #frames;

  constructor(program) {
    this.#process = spawn(program, { stdio: ['pipe', 'pipe', 'ignore'] });
    this.#frames = this.#read();
  }

  static async start(program = `${__dirname}/../dist/docminer`) {
    const docminer = new Docminer(program);
    await docminer.#frames.next(); // "ready"
    return docminer;
  }

  /** Frames: the length in 8 bytes, little-endian, and that many bytes. */
  async *#read() {
    let chunks = [];
    let size = 0;
    for await (const chunk of this.#process.stdout) {
      chunks.push(chunk);
      size += chunk.length;
      while (size >= 8) {
        if (chunks[0].length < 8) chunks = [Buffer.concat(chunks)];
        const end = 8 + Number(chunks[0].readBigUInt64LE());
        if (size < end) break;
        const bytes = Buffer.concat(chunks);
        yield bytes.subarray(8, end);
        chunks = [bytes.subarray(end)];
        size -= end;
      }
    }
  }

  /** The text of a file; what is wrong with it is thrown. */
  async text(file) {
    const request = Buffer.from(JSON.stringify(requestFor(file)));
    const header = Buffer.alloc(8);
    header.writeBigUInt64LE(BigInt(request.length));
    this.#process.stdin.write(Buffer.concat([header, request]));
    const { value, done } = await this.#frames.next();
    if (done) throw new Error('The program ended without an answer.');
    const { Ok, Err } = JSON.parse(value).result;
    if (Err) throw new Error(Object.values(Err)[0]);
    if (Ok.Ocr?.Failed) throw new Error(Ok.Ocr.Failed);
    return Ok.Document ?? Ok.Pdf?.text ?? Ok.Ocr.Found ?? '';
  }

  async stop() {
    this.#process.stdin.end();
    await once(this.#process, 'exit');
  }
}

module.exports = { Docminer };
