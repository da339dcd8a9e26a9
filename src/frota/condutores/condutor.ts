/*
 * Turns the licence check's verdict into the situation shown for a driver, and holds the rules of
 * the licence form. situacaoDoCondutor asks travaDaCnh for a verdict, lets a current release
 * override it and otherwise translates its reason through DO_MOTIVO.
 */
import { diasEntre } from '@/data/calendario/dias'
import type { Tom } from '@/data/ui/avisos/Selo'
import { CATEGORIAS_DA_CNH, cobreACategoria, travaDaCnh, type VeredictoDaCnh } from '../regras/cnh'
import type { CnhDoCondutor } from '../tipos'

export const SITUACOES_DO_CONDUTOR = {
  vencida: { rotulo: 'CNH vencida', tom: 'grave' },
  liberada: { rotulo: 'Retirada liberada', tom: 'aCaminho' },
  tolerancia: { rotulo: 'Vencida, ainda tolerada', tom: 'atencao' },
  venceLogo: { rotulo: 'Vence logo', tom: 'atencao' },
  emDia: { rotulo: 'Em dia', tom: 'ok' },
  sem: { rotulo: 'Sem CNH cadastrada', tom: 'neutro' },
} as const satisfies Record<string, { rotulo: string; tom: Tom }>
export type SituacaoDoCondutor = keyof typeof SITUACOES_DO_CONDUTOR

/**
 * Partial on purpose: a reason without an entry here becomes 'emDia', so a new blocking reason
 * must be added to this table to be shown.
 */
const DO_MOTIVO: Partial<Record<VeredictoDaCnh['motivo'], SituacaoDoCondutor>> = {
  'sem-cnh': 'sem',
  'cnh-vencida': 'vencida',
  'vencida-tolerancia': 'tolerancia',
  'vence-logo': 'venceLogo',
}

export interface CondutorHoje {
  situacao: SituacaoDoCondutor
  veredicto: VeredictoDaCnh
}

/** Quem só tem a categoria A é julgado como motociclista. */
export function situacaoDoCondutor(cnh: CnhDoCondutor | null, dia: string): CondutorHoje {
  // 'A' alone is judged as 'moto'; 'AB' covers B as well and is judged as 'carro'.
  const soMoto = !!cnh && cobreACategoria(cnh.categorias, 'A') && !cobreACategoria(cnh.categorias, 'B')
  const veredicto = travaDaCnh(cnh, soMoto ? 'moto' : 'carro', '', dia, 30)
  // Compares ISO dates as text, last day included: a release until 2026-06-10 still holds on that
  // day. It never covers a missing licence.
  const liberado = veredicto.motivo !== 'sem-cnh' && !!cnh?.liberacao && cnh.liberacao.ate >= dia
  return { situacao: liberado ? 'liberada' : (DO_MOTIVO[veredicto.motivo] ?? 'emDia'), veredicto }
}

export const DESCRICOES_DAS_CATEGORIAS: Readonly<Record<string, string>> = {
  A: 'motocicletas',
  B: 'carros e utilitários',
  C: 'caminhões',
  D: 'vans e ônibus de passageiros',
  E: 'veículos com reboque',
}

/**
 * Keeps each letter whose presence differs from being the clicked one: 'B' with A clicked gives
 * 'AB', and clicking A again gives 'B'. Filtering the fixed list keeps the order.
 */
export const trocarCategoria = (categorias: string, letra: string): string =>
  CATEGORIAS_DA_CNH.filter(outra => categorias.includes(outra) !== (outra === letra)).join('')

export function pendenciasDaCnh({
  numero,
  categorias,
  validade,
}: Pick<CnhDoCondutor, 'numero' | 'categorias' | 'validade'>) {
  // The date is compared with itself just to learn whether it can be read, so an expired date
  // passes.
  return [
    numero.length !== 11 && 'O número da CNH tem 11 dígitos.',
    !categorias && 'Escolha a categoria.',
    diasEntre(validade, validade) === null && 'Diga até quando a CNH vale.',
  ].filter(pendencia => pendencia !== false)
}
