import { paraMs } from '@/data/calendario/fuso'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { LeituraDaProposta } from '../propostas/tipos'

const MENOR_LEITURA_MS = 1_000

export interface ResumoDasLeituras {
  /** Da mais nova para a mais antiga. */
  aberturas: LeituraDaProposta[]
  totalMs: number
  /** O tempo de cada slide, somado. */
  porSlide: number[]
  /** O que mais prendeu; -1 se nenhum foi lido. */
  maisLido: number
}

/**
 * O que as aberturas do link dizem da apresentação: menos de um segundo não é leitura. As de antes do último envio, se ele
 * tirou ou pôs slides, não entram no tempo de cada um: seriam lidas com os nomes dos outros.
 */
export function resumirLeituras(
  leituras: readonly LeituraDaProposta[],
  slides: number,
  enviadaEm?: string,
): ResumoDasLeituras {
  const aberturas = leituras
    .map(leitura => ({
      ...leitura,
      totalMs: inteiroPositivo(leitura.totalMs),
      ms: Array.isArray(leitura.ms) ? leitura.ms.map(inteiroPositivo) : [],
    }))
    .filter(({ totalMs }) => totalMs >= MENOR_LEITURA_MS)
    .sort((a, b) => (paraMs(b.inicioEm) ?? 0) - (paraMs(a.inicioEm) ?? 0))
  const ultimoEnvio = paraMs(enviadaEm) ?? 0
  const destesSlides = aberturas.filter(
    ({ ms, inicioEm }) => !slides || ms.length === slides || (paraMs(inicioEm) ?? 0) >= ultimoEnvio,
  )
  const quantos = Math.max(slides, ...destesSlides.map(({ ms }) => ms.length))
  const porSlide = Array.from({ length: quantos }, (_, i) =>
    destesSlides.reduce((soma, { ms }) => soma + (ms[i] ?? 0), 0),
  )
  const maior = Math.max(0, ...porSlide)
  return {
    aberturas,
    totalMs: aberturas.reduce((soma, leitura) => soma + leitura.totalMs, 0),
    porSlide,
    maisLido: maior ? porSlide.indexOf(maior) : -1,
  }
}
