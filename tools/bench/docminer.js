// One worker reads all files, as it does for the launcher; the other tools start for each of theirs.
const { execFileSync } = require('node:child_process');
const { mkdirSync, readdirSync, rmSync, writeFileSync } = require('node:fs');
const { dirname, resolve } = require('node:path');
const { Docminer } = require('../docminer.js');
const { compare, report } = require('./measure.js');

const FOLDER = resolve(__dirname, '../../build/bench/documents');
const MANUALS = '/usr/share/R/doc/manual';
const GERMAN_MANUALS = '/usr/share/doc/lilypond/html/Documentation';

const filesIn = (folder, names) =>
  readdirSync(folder).filter((file) => names.test(file)).map((file) => `${folder}/${file}`);

/** XML has no control characters. */
const escape = (text) => text.replace(/[\0-\x08\x0b-\x1f]/g, '').replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** Writes a document that holds the paragraphs. */
function makeDocument(name, parts) {
  const folder = `${FOLDER}/${name}.parts`;
  for (const [part, content] of Object.entries(parts)) {
    mkdirSync(dirname(`${folder}/${part}`), { recursive: true });
    writeFileSync(`${folder}/${part}`, content);
  }
  execFileSync('zip', ['-qr', `../${name}`, '.'], { cwd: folder });
  return `${FOLDER}/${name}`;
}

function makeDocx(paragraphs) {
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml';
  const body = paragraphs.map((text) => `<w:p><w:r><w:t>${escape(text)}</w:t></w:r></w:p>`).join('');
  return makeDocument('text.docx', {
    '[Content_Types].xml': `<Types><Override PartName="/word/document.xml" ContentType="${type}"/></Types>`,
    'word/document.xml': `<w:document xmlns:w="w"><w:body>${body}</w:body></w:document>`,
  });
}

function makeOdt(paragraphs) {
  const body = paragraphs.map((text) => `<text:p>${escape(text)}</text:p>`).join('');
  return makeDocument('text.odt', {
    mimetype: 'application/vnd.oasis.opendocument.text',
    'content.xml': `<o:document xmlns:o="o" xmlns:text="text"><o:text>${body}</o:text></o:document>`,
  });
}

async function main() {
  rmSync(FOLDER, { recursive: true, force: true });
  const docminer = await Docminer.start();
  const manuals = filesIn(MANUALS, /^R-.*pdf$/);
  // The others have pictures of text, which only we read.
  const germanManuals = filesIn(GERMAN_MANUALS, /^(changes|extending|usage)\.de\.pdf$/);
  const paragraphs = (await docminer.text(`${MANUALS}/R-exts.pdf`)).split('\n\n');
  const size = Math.round(Buffer.byteLength(paragraphs.join('\n')) / 1000);

  console.log('docminer: the text of documents');
  for (const [what, rounds, files, [tool, ...options]] of [
    [`${manuals.length} PDF manuals in English`, 3, manuals, ['pdftotext', 'FILE', '-']],
    [`${germanManuals.length} PDF manuals in German`, 3, germanManuals, ['pdftotext', 'FILE', '-']],
    // Documents are always read at a low priority: the other tools wait for their turn, too.
    [`${size} KB as DOCX`, 25, [makeDocx(paragraphs)], ['nice', '-n10', 'docx2txt', 'FILE', '-']],
    [`${size} KB as ODT`, 25, [makeOdt(paragraphs)], ['nice', '-n10', 'odt2txt', 'FILE']],
  ]) {
    const read = async () => {
      for (const file of files) await docminer.text(file);
    };
    const readByTool = () => {
      for (const file of files) {
        const words = options.map((word) => (word === 'FILE' ? file : word));
        execFileSync(tool, words, { maxBuffer: 2 ** 30 });
      }
    };
    const times = await compare(read, readByTool, rounds);
    report(what, times, tool === 'nice' ? options[1] : tool);
  }
  await docminer.stop();
}

main();
