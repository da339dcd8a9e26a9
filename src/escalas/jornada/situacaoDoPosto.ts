import { ehInativo } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import type { Posto } from '../tipos'

export const POSTO_ATIVO = 'Ativo'
export const POSTO_INATIVO = 'Inativo'

type PostoComSituacao = Pick<Posto, 'id' | 'status'>

/** Sem situação escrita o posto está ativo. */
export const postoAtivo = (posto: Pick<Posto, 'status'> | null | undefined): boolean =>
  !!posto && !ehInativo(posto.status)

export const abertoNoDia = (posto: Pick<Posto, 'status' | 'anteriores'>, dia: Dia): boolean =>
  postoAtivo(naData(posto, dia))

/** Os que se pode escolher, mais o já escolhido: um formulário antigo continua mostrando o seu posto. */
export const postosAtivos = <P extends PostoComSituacao>(postos: readonly P[], escolhidoId?: string | null): P[] =>
  postos.filter(posto => postoAtivo(posto) || posto?.id === escolhidoId)
