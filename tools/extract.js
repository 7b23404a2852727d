const { Docminer } = require('./docminer.js');

async function extract(file) {
  const docminer = await Docminer.start();
  const text = (await docminer.text(file)).trim();
  await docminer.stop();
  if (!text) throw new Error(`There is no text in ${file}.`);
  return text;
}

extract(process.argv[2]).then(console.log, (error) => {
  console.error(error.message);
  process.exit(1);
});
