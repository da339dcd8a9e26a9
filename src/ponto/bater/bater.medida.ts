/*
 * Measures how much slower the clock page opens when the database holds 300,000 punches than when
 * it holds none. Two servers start from the same setup; one is filled and the other emptied of
 * punches. The page is then opened five times on each, and the ratio of the medians is the result.
 */
import { entrarComo } from '@ferramentas/base/entradas'
import { abrirNavegador } from '@ferramentas/base/navegador'
import { abrirServidorProprio, type ServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { type Medir, mediana } from '@ferramentas/medidas/medida'
import { Lote } from '@nuvem/servidor/banco'
import type { Browser } from '@playwright/test'
import type { Ponto } from '../tipos'

const PONTOS = 'orgs/demonstracao/pontos'
const BATIDAS = 300_000
const POR_COMMIT = 500
const SILENCIO_MS = 700

/**
 * Batches are sent one after another, each awaited before the next is built, so at most 500 items
 * are pending at a time.
 */
async function emLotes<T>(servidor: ServidorProprio, itens: readonly T[], por: (lote: Lote, item: T) => void) {
  for (let i = 0; i < itens.length; i += POR_COMMIT) {
    const lote = new Lote()
    for (const item of itens.slice(i, i + POR_COMMIT)) por(lote, item)
    await servidor.semear(lote)
  }
}

/** Num tablet sem cópia, até o último dado chegar. Os modelos do rosto ficam de fora: não dependem das batidas. */
async function abrirORelogio(navegador: Browser, servidor: ServidorProprio): Promise<number> {
  const contexto = await entrarComo(navegador, servidor, 'tablet', { serviceWorkers: 'block' })
  // The handler neither answers nor continues the request, so the models stay pending and the text
  // awaited below remains on screen.
  await contexto.route('**/models/**', () => {})
  const tablet = await contexto.newPage()
  const inicio = performance.now()
  let ultimoDado = inicio
  tablet.on('websocket', canal => canal.on('framereceived', () => (ultimoDado = performance.now())))
  await tablet.goto('/relogio')
  await tablet.getByText('Preparando o reconhecimento').waitFor()
  // Waits in 700 ms slices until a whole slice passes without a frame. The function returns the
  // time of the last frame, so the silence itself is not counted.
  do await tablet.waitForTimeout(SILENCIO_MS)
  while (performance.now() - ultimoDado < SILENCIO_MS)
  await contexto.close()
  return ultimoDado - inicio
}

export const medir: Medir = async () => {
  const abrir = () => abrirServidorProprio({ agora: DIA_DAS_MEDIDAS })
  const cheio = await abrir()
  const vazio = await abrir()
  const navegador = await abrirNavegador()
  try {
    const exemplos = ((await vazio.meios.banco.buscar(PONTOS, {})) as Ponto[]).sort((a, b) => (a.id < b.id ? -1 : 1))
    await emLotes(vazio, exemplos, (lote, { id }) => lote.apagar(`${PONTOS}/${id}`))
    // The examples already in the full server count towards the total, so only the difference is
    // created.
    const outras = Array.from({ length: BATIDAS - exemplos.length }, (_, i) => i)
    await emLotes(cheio, outras, (lote, i) => {
      const { funcionarioId, dispositivoId, tipo, data, nsr = 0 } = exemplos[i % exemplos.length]!
      // With 40 examples, item 85 would copy example 5 with suffix `c2`, so each round of copies
      // belongs to different people and devices.
      const copia = Math.floor(i / exemplos.length)
      const de = { funcionarioId: `${funcionarioId}c${copia}`, dispositivoId: `${dispositivoId}c${copia}` }
      lote.gravar(`${PONTOS}/outra-${i}`, { ...de, tipo, data, nsr })
    })
    const tempos: [number[], number[]] = [[], []]
    // The two servers take turns, so a machine that slows down midway affects both sides.
    for (let vez = 0; vez < 5; vez++)
      for (const [lado, servidor] of [cheio, vazio].entries())
        tempos[lado]!.push(await abrirORelogio(navegador, servidor))
    // Medians of 1,200 ms and 1,000 ms would give 1.2, under the limit of 1.5.
    const valor = mediana(tempos[0]) / mediana(tempos[1])
    return { nome: 'abrir o relógio entre 300.000 batidas ÷ sem nenhuma', valor, limite: 1.5 }
  } finally {
    await Promise.all([navegador.close(), cheio.fechar(), vazio.fechar()])
  }
}
