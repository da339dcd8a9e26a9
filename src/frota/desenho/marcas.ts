/*
 * Turns an inspection into a tone per checked part and a numbered pin per part that is not 'ok'.
 * It walks IDS_DAS_PARTES, so the numbers follow that fixed order and not the order of recording.
 */
import { IDS_DAS_PARTES } from '../regras/partesDoVeiculo'
import { compararPartes, type PartesDaVistoria } from '../regras/vistoria'
import type { AlfineteDeAvaria, MarcasDoCarro, TomDaParte } from './tipos'

/** As cores e os alfinetes das partes de uma vistoria, comparada ou não com a anterior. */
export function marcasDaVistoria(
  { partes }: PartesDaVistoria,
  anterior: PartesDaVistoria | null,
): MarcasDoCarro & { tons: Partial<Record<string, TomDaParte>>; alfinetes: AlfineteDeAvaria[] } {
  const novas = new Set<string>(compararPartes(anterior?.partes ?? {}, partes).novas.map(({ parte }) => parte))
  const tons: Partial<Record<string, TomDaParte>> = {}
  const alfinetes: AlfineteDeAvaria[] = []
  for (const parteId of IDS_DAS_PARTES) {
    const parte = partes[parteId]
    if (!parte) continue
    if (parte.situacao === 'ok') {
      tons[parteId] = 'ok'
      continue
    }
    const comparada = novas.has(parteId) ? 'nova' : 'existente'
    // Without an earlier inspection the comparison runs against nothing, so its result is ignored
    // here.
    const tom = anterior ? comparada : 'avaria'
    tons[parteId] = tom
    // Counts pins, not parts, so the numbers have no gaps.
    alfinetes.push({ parteId, numero: alfinetes.length + 1, tom, ...(parte.ponto && { ponto: parte.ponto }) })
  }
  return { tons, alfinetes }
}
