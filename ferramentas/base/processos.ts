/*
 * Runs the project's command-line tools under the current Node binary and stops child processes. A
 * run gathers both output streams into one text and resolves whatever the exit code, so callers
 * must check it. Stopping waits for the exit and sends SIGKILL after ten seconds.
 */
import { type ChildProcess, spawn } from 'node:child_process'

const DO_PROJETO = {
  vite: 'node_modules/vite/bin/vite.js',
  vitest: 'node_modules/vitest/vitest.mjs',
  playwright: 'node_modules/@playwright/test/cli.js',
  tsc: 'node_modules/typescript/bin/tsc',
  biome: 'node_modules/@biomejs/biome/bin/biome',
}

export interface Saida {
  codigo: number
  texto: string
  /** Não acabou por si: pararam-no. */
  interrompido: boolean
}

/** Roda um programa do projeto até o fim e devolve o que ele escreveu. */
export function rodar(
  programa: keyof typeof DO_PROJETO,
  argumentos: readonly string[],
  variaveis: Readonly<Record<string, string>> = {},
  pasta = '.',
): Promise<Saida> {
  return new Promise((pronto, falhou) => {
    const filho = spawn(process.execPath, [DO_PROJETO[programa], ...argumentos], {
      cwd: pasta,
      env: { ...process.env, FORCE_COLOR: process.stdout.isTTY ? '1' : '0', ...variaveis },
    })
    let texto = ''
    for (const canal of [filho.stdout, filho.stderr])
      canal.setEncoding('utf8').on('data', parte => {
        texto += parte
      })
    // Waits for close, not exit, so both streams have ended and the text is complete. Death by
    // signal gives a null code, reported as 1 with interrompido true.
    filho
      .on('error', falhou)
      .on('close', codigo => pronto({ codigo: codigo ?? 1, texto, interrompido: codigo === null }))
  })
}

export async function encerrar(filho: ChildProcess, sinal: 'SIGTERM' | 'SIGKILL' = 'SIGTERM'): Promise<void> {
  // An ended process emits no second exit event, so waiting for one would hang.
  if (filho.exitCode !== null || filho.signalCode !== null) return
  const saiu = new Promise(r => filho.once('exit', r))
  filho.kill(sinal)
  const insistir = setTimeout(() => filho.kill('SIGKILL'), 10_000)
  await saiu
  clearTimeout(insistir)
}
