// People's commands: child processes with three pipes, and terminals. `require('./proctool')` loads
// it.
//
// What fails throws an `Error`, or rejects with one. Its `code` is "GenericFailure", or for wrong
// arguments "InvalidArg", "StringExpected" and the like.

/// <reference types="node" />

/** The command to run. All options are required. */
export interface CommandOptions {
  /**
   * A name that is looked for in the `PATH` of `env`, and for a child process then in that of this
   * process. Or a path: a relative one starts at the folder of this process, not at `cwd`.
   */
  command: string;
  args: string[];
  /** The folder in which the command works. */
  cwd: string;
  /** All variables that the command gets: it inherits none. */
  env: Record<string, string | undefined>;
}

export interface ProcessOptions extends CommandOptions {
  /** `args` are parts of a command line that is quoted already, and joined with blanks. */
  windowsVerbatimArguments: boolean;
}

/**
 * Prepares a child process. In this order:
 *
 * 1. `createProcessContext`
 * 2. connect to all three `pipePaths`, from this process, and listen to them: a quick child
 *    may have ended before `startProcess` resolves
 * 3. `startProcess`
 * 4. `destroyProcessContext`, once the child has ended or isn't wanted any more
 */
export function createProcessContext(options: ProcessOptions): ProcessHandle;

/** A child process. It is killed when its handle is garbage-collected. */
export class ProcessHandle {
  private constructor();
  /**
   * The pipes for standard input, output and errors. Each ends when no program has it open any
   * more; input that nobody has read is lost then. On Linux `\\.\pipe\NAME` is the socket
   * `pipes/NAME` in the folder that holds the state of the machine.
   *
   * Can't be read while `startProcess` is under way.
   */
  readonly pipePaths: [input: string, output: string, errors: string];
}

/**
 * Starts the child and resolves to its process id. Rejects when a pipe isn't connected, the command
 * isn't found or `stopProcess` came first.
 *
 * A handle can be started once: after that, or after a stop, this throws.
 *
 * @param onExit Called once when a child that was started has ended, perhaps before all of its
 * output has been read. A child that a signal ended has 128 and the signal's number as exit code.
 * Keeps Node running until `destroyProcessContext`.
 */
export function startProcess(
  handle: ProcessHandle,
  onExit: (error: null, exitCode: number) => void,
): Promise<number>;

/**
 * Kills the child, which then has exit code 1, or keeps it from being started. Returns false if it
 * had ended already.
 */
export function stopProcess(handle: ProcessHandle): boolean;

/**
 * Kills the child if it still runs, and lets go of `onExit`, which isn't called any more. Throws
 * while `startProcess` is under way; may be called again.
 */
export function destroyProcessContext(handle: ProcessHandle): void;

/** The task behind `startProcess`; of no use by itself. */
export class StartProcess {
  private constructor();
}

export interface PtyOptions extends CommandOptions {
  /**
   * If there is no such folder: the `USERPROFILE` of `env`, else its `HOME`, else the folder of
   * this process.
   */
  cwd: string;
  /** Width in characters, up to 65535. */
  cols: number;
  /** Height in characters, up to 65535. */
  rows: number;
}

/**
 * Runs a command in a terminal of its own.
 *
 * @param onEvent Called with each piece of output, whose length must then be given to `ack`, and
 * once with the exit code. Programs that the command left in the terminal may write even later.
 * Output is cut anywhere, also inside a character: a `StringDecoder` puts text together again. An
 * open terminal doesn't keep Node running.
 */
export function openPty(
  options: PtyOptions,
  onEvent: (...event: [output: Buffer, exitCode: null] | [output: null, exitCode: number]) => void,
): Pty;

/** A terminal. It is closed when this object is garbage-collected. */
export class Pty {
  private constructor();
  /** The command's process id. */
  readonly pid: number;
  /**
   * Says that so many bytes of output are dealt with. While more than 1 MiB isn't, the programs in
   * the terminal have to wait.
   */
  ack(bytes: number): void;
  /** Types. Throws when the terminal is closed or takes no more input. */
  write(input: Uint8Array): void;
  /** Throws when the terminal is closed. */
  resize(cols: number, rows: number): void;
  /**
   * Hangs up on the programs in the terminal, as when a person closes a window: shells save their
   * history and end their jobs. If the command still runs after two seconds, it is killed. Its exit
   * code, which still arrives, is 1. May be called again.
   */
  close(): void;
}

/** Always false: the system has no such priority. */
export function requestUserInitiatedThreadPriority(): boolean;

/** Does nothing: the system needs no adoption. */
export function adoptChildProcesses(pids: number[]): void;
