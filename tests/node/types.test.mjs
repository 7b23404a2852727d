// The types that the launcher's authors read, held against what the modules do. Only names are
// compared, which needs no compiler.
import { deepStrictEqual as equal } from 'node:assert';
import { readFileSync, readdirSync } from 'node:fs';
import { test } from 'node:test';

import { make, numbrain, thrown } from './helpers.mjs';
import { options, proctool } from './proctool.mjs';

const root = new URL('../../', import.meta.url);
const read = (path) => readFileSync(new URL(path, root), 'utf8');
const calculatorTypes = read('packages/calculator/node/numbrain.d.ts');
const processTypes = read('packages/proctool/proctool.d.ts');

const found = (text, pattern) => Array.from(text.matchAll(pattern), ([, ...groups]) => groups);
/** The body of a declaration, after that of what it extends. */
function bodyOf(types, name) {
  const [[parent, body]] = found(
    types,
    new RegExp(`^export \\w+ ${name}(?: extends (\\w+))?:? {$(.*?)^}`, 'gms'),
  );
  return (parent ? bodyOf(types, parent) : '') + body;
}
const membersOf = (types, name) =>
  new Set(found(bodyOf(types, name), /^  (?:readonly )?(\w+)[?:(]/gm).flat());

test('exports, their members and their values are declared', () => {
  for (const [module, types] of [
    [numbrain, calculatorTypes],
    [proctool, processTypes],
  ]) {
    const declared = found(types, /^export (class|const|function) (\w+)/gm);
    equal(new Set(declared.map(([, name]) => name)), new Set(Object.keys(module)));
    for (const [kind, name] of declared) {
      const value = module[name];
      if (kind === 'class') {
        const members = membersOf(types, name);
        members.delete('constructor');
        equal(members, new Set(Object.keys(value.prototype)), name);
      } else if (kind === 'const') {
        const values = found(bodyOf(types, name), /(\w+): '(\w+)'/g);
        equal(values, Object.getOwnPropertyNames(value).map((key) => [key, value[key]]));
      }
    }
  }
});

test('options that are read are declared, and no others', () => {
  const namesRead = (given, use) => {
    const names = new Set();
    const get = (target, name) => names.add(name) && target[name];
    thrown(() => use(new Proxy(given, { get })));
    return names;
  };
  const profile = {
    decimalSeparator: '.',
    groupingSeparator: ',',
    inputGroupingSeparators: [],
    primaryGroupingSize: 3,
    secondaryGroupingSize: 3,
    minimumGroupingDigits: 1,
    dateStyle: 'monthDay',
    hourCycle: 'h12',
    monthNames: [],
    weekdayNames: [],
  };
  const { Calculator } = numbrain;
  const { createProcessContext, openPty } = proctool;
  const terminal = { ...options('true'), cols: 80, rows: 70000 };
  for (const [types, name, given, use] of [
    [calculatorTypes, 'CalculatorOptions', { locale: '' }, (all) => new Calculator(all)],
    [calculatorTypes, 'LocaleProfileOptions', profile, (localeProfile) => make({ localeProfile })],
    [processTypes, 'ProcessOptions', options('true'), createProcessContext],
    [processTypes, 'PtyOptions', terminal, openPty],
  ]) {
    equal(namesRead(given, use), membersOf(types, name), name);
  }
});

test('answers and questions to fetchers have only names that are declared', async () => {
  const names = new Set();
  const note = (key, value) => {
    if (!/^\d*$/.test(key)) names.add(key);
    if (/type$/i.test(key)) names.add(value);
    return value;
  };
  const tables = new URL('tests/cases/calculator/', root);
  const rows = readdirSync(tables).flatMap((table) =>
    readFileSync(new URL(table, tables), 'utf8').trim().split('\n').map(JSON.parse),
  );
  for (const { input, options: { now, timeZone, fetch, ...given } = {} } of rows) {
    const answers = fetch?.values();
    const fetcher = async (question) => {
      JSON.stringify(question, note);
      return answers.next().value;
    };
    const kinds = ['travelTime', 'flight', 'place', 'weather', 'historicalCurrencyRate', 'stock'];
    const fetchers = fetch && Object.fromEntries(kinds.map((kind) => [`${kind}Fetcher`, fetcher]));
    try {
      JSON.parse(await make({ ...given, ...fetchers }).calculate(input), note);
    } catch {} // many have no answer
  }
  const declared = new Set(calculatorTypes.match(/(?<=')[`\w]+(?=')|\w+(?=\??:)/g));
  equal([...names].filter((name) => !declared.has(name)), []);
});
