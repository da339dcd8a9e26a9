/*
 * Turns the damage recorded in an inspection into text, rows and HTML for paper. `partesComAvaria`
 * picks the damaged parts and, given an earlier inspection, tells new damage from old;
 * `estadoNoPapel` joins the drawing, its legend and the numbered list. A null `anterior` means
 * there is nothing to compare with, and it changes both the legend and the marks in the list.
 */
import { escaparHtml } from '@/data/papel/html'
import { CORES_DOS_TONS } from '../desenho/cores'
import { folhaDoDesenho } from '../desenho/folha'
import { marcasDaVistoria } from '../desenho/marcas'
import type { TomDaParte } from '../desenho/tipos'
import {
  IDS_DAS_PARTES,
  PARTES_DO_VEICULO,
  type ParteId,
  TIPOS_DE_AVARIA,
  type TipoDeAvaria,
} from '../regras/partesDoVeiculo'
import type { PartesDaVistoria } from '../regras/vistoria'
import type { ParteDaVistoria, Vistoria } from '../tipos'

/** "Amassado, Arranhão — perto da maçaneta". */
export function textoDaAvaria({ avarias, observacao }: ParteDaVistoria): string {
  // With no types recorded, the word "avaria" stands in: an empty list with the note "perto da
  // maçaneta" gives "avaria — perto da maçaneta". The result is plain text, so `estadoNoPapel`
  // escapes it.
  const tipos = avarias.map(avaria => TIPOS_DE_AVARIA[avaria as TipoDeAvaria]).join(', ') || 'avaria'
  return observacao ? `${tipos} — ${observacao}` : tipos
}

export interface ParteComAvaria {
  parteId: ParteId
  nome: string
  registro: ParteDaVistoria
  /** Nula quando não há com que comparar. */
  nova: boolean | null
}

export function partesComAvaria({ partes }: PartesDaVistoria, anterior: PartesDaVistoria | null): ParteComAvaria[] {
  const { tons } = marcasDaVistoria({ partes }, anterior)
  // Follows the order of `IDS_DAS_PARTES`, not that of the record's keys, so the numbering on
  // paper does not depend on how the inspection was filled in.
  return IDS_DAS_PARTES.flatMap(parteId => {
    const registro = partes[parteId]
    if (registro?.situacao !== 'avaria') return []
    // A null `anterior` passes straight through as null; otherwise the answer is true or false,
    // taken from the same tones the drawing uses.
    return { parteId, nome: PARTES_DO_VEICULO[parteId].nome, registro, nova: anterior && tons[parteId] === 'nova' }
  })
}

/**
 * Without a comparison, damage has a single tone, and parts nobody checked get their own entry.
 */
export const LEGENDAS: Record<'comparada' | 'sozinha', readonly (readonly [TomDaParte, string])[]> = {
  comparada: [
    ['ok', 'Sem avaria'],
    ['nova', 'Avaria nova (não estava na vistoria anterior)'],
    ['existente', 'Avaria que já existia'],
  ],
  sozinha: [
    ['ok', 'Sem avaria'],
    ['avaria', 'Com avaria'],
    ['nao', 'Não conferida'],
  ],
}

function legendaDoDesenho(comComparacao: boolean): string {
  const tons = LEGENDAS[comComparacao ? 'comparada' : 'sozinha'].map(([tom, rotulo]) => {
    const { fundo, borda } = CORES_DOS_TONS[tom]
    return `<span><span style="display:inline-block;width:3mm;height:3mm;margin-right:1.2mm;border:.3mm solid ${borda};border-radius:.6mm;background:${fundo};vertical-align:-.4mm"></span>${rotulo}</span>`
  })
  return `<div style="display:flex;flex-wrap:wrap;gap:1mm 5mm;font-size:.85em">${tons.join('')}</div>`
}

/** O carro desenhado, a legenda e o que cada alfinete quer dizer. */
export function estadoNoPapel(vistoria: Pick<Vistoria, 'partes'>, anterior: PartesDaVistoria | null): string {
  const avarias = partesComAvaria(vistoria, anterior).map(({ nome, registro, nova }) => {
    // Three cases: null adds no mark, true adds a red "nova", false adds "(já existia)".
    const marca = nova === null ? '' : nova ? ' <b style="color:#b91c1c">nova</b>' : ' (já existia)'
    return `<li><b>${nome}</b>${marca}: ${escaparHtml(textoDaAvaria(registro))}</li>`
  })
  return [
    `<div style="max-width:130mm;margin:0 auto">${folhaDoDesenho(marcasDaVistoria(vistoria, anterior))}</div>`,
    legendaDoDesenho(anterior !== null),
    avarias.length
      ? `<ol style="margin:2mm 0 0;padding-left:5mm">${avarias.join('')}</ol>`
      : '<p>Nenhuma avaria marcada.</p>',
  ].join('')
}
