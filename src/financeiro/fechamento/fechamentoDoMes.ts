import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { ehDoFinanceiro } from '../direitos'

export const FECHAMENTOS_DO_FINANCEIRO = 'financeiro_fechamentos'

export interface Reabertura {
  por: string
  porUid: string
  em: string
  motivo: string
}

export interface DepreciacaoDoMesFechado {
  centavos: number
  /** Quantos depreciaram. */
  bens: number
}

/** Quantos meses se fecham, ou reabrem, de uma vez. */
export const MESES_DE_UMA_VEZ = 120

/** A parte do financeiro no registro de cada mês; o faturamento guarda a dele no mesmo documento. */
export interface FechamentoFinanceiro {
  id: Mes
  concluidoPor?: string
  concluidoEm?: Dia
  reaberturas?: Reabertura[]
  /** Só enquanto está fechado: um bem cadastrado ou corrigido depois não muda o resultado que já se mostrou. */
  depreciacao?: DepreciacaoDoMesFechado
}

/** O mês fecha para o grupo inteiro: não o fecha quem só vê uma parte dele. */
export const fechaOFinanceiro = (quem: Ator): boolean =>
  ehDoFinanceiro(quem) &&
  atorPode(quem, 'editar') &&
  !limitesDaPessoa('despesas', quem).length &&
  !limitesDaPessoa('faturas', quem).length

export function recusaDoFechamento(mes: Mes, fechadoAte: Mes | undefined, hoje: Dia): string | null {
  if (competenciaFechada(mes, fechadoAte)) return `${mesBr(mes)} já está fechado.`
  return mes > hoje.slice(0, 7) ? `${mesBr(mes)} ainda não começou.` : null
}

export const MINIMO_DO_MOTIVO = 10

export const recusaDoMotivo = (motivo: string): string | null =>
  motivo.trim().length < MINIMO_DO_MOTIVO
    ? `Escreva o motivo da reabertura, com pelo menos ${MINIMO_DO_MOTIVO} letras.`
    : null
