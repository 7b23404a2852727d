const { Calculator } = require('../dist/numbrain');

try {
  const answer = new Calculator({ locale: 'en-US', colorDetection: true }).calculate(process.argv[2]);
  console.log(JSON.parse(answer).evaluation.description);
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
