import { type Dia, somarDias } from '@/data/calendario/dias'

/** A empresa que segue o instrumento; cada uma aparece uma vez só. */
export interface AnexoDaConvencao {
  empresaId: string
  instrumentoId: string
  /** É o da atividade preponderante da empresa. */
  preponderante: boolean
  justificativa: string | null
  em: string
}

export interface VersaoDoInstrumento {
  vigenteDe: Dia
  vigenteAte: Dia
  /** Só a ativa conta. */
  situacao: 'rascunho' | 'ativa'
}

/** Coleção `instrumentos`: convenção, acordo de empresa ou sentença normativa. */
export interface Instrumento {
  id: string
  tipo: 'CCT' | 'ACT' | 'sentenca'
  nome: string
  categoria: string
  versoes?: VersaoDoInstrumento[]
  anexos?: AnexoDaConvencao[]
}

export type SituacaoDoInstrumento = 'vigente' | 'vence-logo' | 'vencida' | 'rascunho' | 'sem-versao'

export const ROTULOS_DA_SITUACAO_DO_INSTRUMENTO: Record<SituacaoDoInstrumento, string> = {
  vigente: 'Vigente',
  'vence-logo': 'Vence em até 45 dias',
  vencida: 'Vencida, sem a nova',
  rascunho: 'Só rascunho',
  'sem-versao': 'Sem versão',
}

const DIAS_DE_AVISO = 45

export function situacaoDoInstrumento({ versoes = [] }: Pick<Instrumento, 'versoes'>, dia: Dia): SituacaoDoInstrumento {
  if (versoes.length === 0) return 'sem-versao'
  const ativas = versoes.filter(({ situacao }) => situacao === 'ativa')
  if (ativas.length === 0) return 'rascunho'
  const vigente = ativas.find(({ vigenteDe, vigenteAte }) => vigenteDe <= dia && dia <= vigenteAte)
  if (!vigente) return 'vencida'
  const temSucessora = ativas.some(({ vigenteDe }) => vigenteDe > vigente.vigenteAte)
  return !temSucessora && vigente.vigenteAte <= somarDias(dia, DIAS_DE_AVISO) ? 'vence-logo' : 'vigente'
}
