import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'

/** As categorias de um posto, cada uma com a função cujo piso serve de referência. */
export const FUNCAO_DE_REFERENCIA = { vigilancia: 'vigilante', asseio: 'asg', bombeiroCivil: 'bombeiroCivil' } as const

export type CategoriaDoPosto = keyof typeof FUNCAO_DE_REFERENCIA

export const CATEGORIAS_DO_POSTO = Object.keys(FUNCAO_DE_REFERENCIA) as CategoriaDoPosto[]

const baseDe = ({ municipios, sindicatoLaboral }: ConvencaoDaBiblioteca): string =>
  [...(municipios ?? []).map(normalizarTexto).sort(), normalizarTexto(sindicatoLaboral)].join('|')

const valeNoMes = ({ vigenteDe, vigenteAte }: ConvencaoDaBiblioteca, mes: Mes): boolean =>
  vigenteDe.slice(0, 7) <= mes && (!vigenteAte || mes <= vigenteAte.slice(0, 7))

/** Uma por base: os textos de anos diferentes são a mesma convenção. */
export function convencoesCandidatas(
  convencoes: readonly ConvencaoDaBiblioteca[],
  uf: string,
  categoria: CategoriaDoPosto,
  mes: Mes,
): ConvencaoDaBiblioteca[] {
  const servem = convencoes.filter(c => c.uf === uf && c.categoria === categoria && c.tipo !== 'act')
  return Array.from(agruparPor(servem, baseDe).values(), textos => textos.find(c => valeNoMes(c, mes)) ?? textos[0]!)
}

export function pisoDeReferencia(convencao: ConvencaoDaBiblioteca, categoria: CategoriaDoPosto, mes: Mes) {
  const emVigor = (convencao.pisos ?? [])
    .filter(
      ({ funcao, aPartirDe }) => funcao === FUNCAO_DE_REFERENCIA[categoria] && (aPartirDe ?? '') <= ultimoDiaDoMes(mes),
    )
    .sort((a, b) => compararTexto(b.aPartirDe, a.aPartirDe))
  return emVigor[0]?.centavos ?? null
}
