// What the tests of the module share. Each runs in a Node process of its own: node FILE.test.mjs.
import { createRequire } from 'node:module';

/** The built module; CTest says which build's. */
export const modulePath =
  process.env.NUMBRAIN ?? new URL('../../dist/numbrain.node', import.meta.url).pathname;
export const numbrain = createRequire(import.meta.url)(modulePath);

export const make = (options = {}) => new numbrain.Calculator({ locale: 'en-US', ...options });
export const answer = async (calculator, line) => JSON.parse(await calculator.calculate(line));
export const text = async (calculator, line) =>
  (await answer(calculator, line)).evaluation.description;

const shape = (error) =>
  error instanceof Error ? [error.code ?? null, error.message] : ['not an Error', error];
/** The code and message of what the function throws. */
export function thrown(run) {
  try {
    run();
  } catch (error) {
    return shape(error);
  }
  return 'nothing thrown';
}
/** The code and message with which the promise that the function returns is rejected. */
export async function rejected(run) {
  const promise = run();
  if (!(promise instanceof Promise)) return 'no promise';
  return promise.then(() => 'not rejected', shape);
}

/** Waits until the condition holds, with a collection of garbage before each look. */
export async function collected(condition) {
  for (let i = 0; i < 50 && !condition(); i++) {
    await new Promise((resolve) => setTimeout(resolve, 5));
    gc();
  }
  return condition();
}

export const quote = (more = {}) => ({ status: 'found', price: 12.5, currency: 'USD', ...more });
