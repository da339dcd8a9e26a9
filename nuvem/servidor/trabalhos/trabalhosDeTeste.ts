/*
 * Small jobs, one for each way a run can go: a plain result, parts delivered before the result, a
 * refusal, a failure halfway, a busy thread, a dead process, memory running out and a deadline
 * missed. `trabalho` wraps each body, some with limits of their own. The map at the end keys them
 * by names ending in `.trabalho.ts`, each loaded by an async function that gives a module-like
 * object with the job as `default`, the shape the exported types describe.
 */
import { ErroDaNuvem, recusa } from '../../comum/erros'
import { Instante } from '../../comum/valores'
import { type Bancada, type TrabalhosDasSalas, trabalho } from './trabalho'

/**
 * Both values have to arrive usable: `em` comes back one millisecond later, and bytes 1, 2, 3 give
 * a `soma` of 6.
 */
const adiar = trabalho(({ em, bytes }: { em: Instante; bytes: Uint8Array }) => ({
  em: Instante.deMillis(em.toMillis() + 1),
  soma: bytes.reduce((soma, byte) => soma + byte, 0),
}))
const contar = trabalho(async (ate: number, { entregar }: Bancada<number>) => {
  for (let n = 1; n <= ate; n++) await entregar(n)
  return ate
})
const recusar = trabalho((_: null) => {
  throw new ErroDaNuvem('failed-precondition', 'Falta o certificado.', { falta: 'certificado' })
})
const desistir = trabalho(async (_: null, { entregar }: Bancada<string>) => {
  await entregar('a única parte')
  throw new ErroDaNuvem('aborted', 'Não deu.')
})
const ocupar = trabalho((ms: number) => {
  // Spins without awaiting, so nothing else runs on this thread until `ms` have passed.
  for (const fim = performance.now() + ms; performance.now() < fim; );
  return ms
})
const cair = trabalho((_: null): null => process.exit(1))
const abrir = trabalho(
  ({ enche, ...arquivo }: { em: Instante; bytes: Uint8Array; enche?: true }) => {
    // With `enche` the condition never turns false and memory grows until it runs out; without it
    // the body is skipped.
    for (const muito: number[][] = []; enche; ) muito.push(Array(2e7).fill(0))
    return arquivo
  },
  { prazoMs: 60_000, senao: () => null },
)
/** Mais do que cabe a quem não diz quanto precisa. */
const abrirMuito = trabalho((_: null) => Array.from({ length: 8 }, () => Array(2e7).fill(0)).length, {
  prazoMs: 60_000,
  memoriaMb: 3_072,
})
/**
 * Same body as `ocupar`, so any `ms` above 500 outlasts the deadline.
 */
const abrirDepressa = trabalho(ocupar.executar, {
  prazoMs: 500,
  senao: () => {
    throw recusa('Este arquivo não se lê.')
  },
})

export type Adiar = { default: typeof adiar }
export type Contar = { default: typeof contar }
export type Recusar = { default: typeof recusar }
export type Desistir = { default: typeof desistir }
export type Ocupar = { default: typeof ocupar }
export type Cair = { default: typeof cair }
export type Abrir = { default: typeof abrir }
export type AbrirMuito = { default: typeof abrirMuito }
export type AbrirDepressa = { default: typeof abrirDepressa }

export const trabalhosDeTeste = Object.fromEntries(
  Object.entries({ adiar, contar, recusar, desistir, ocupar, cair, abrir, abrirMuito, abrirDepressa }).map(
    ([nome, peca]) => [`${nome}.trabalho.ts`, async () => ({ default: peca })],
  ),
) as TrabalhosDasSalas
