import type { Posto } from '../tipos'

export const POSTO_ATIVO = 'Ativo'
export const POSTO_INATIVO = 'Inativo'

type PostoComSituacao = Pick<Posto, 'id' | 'status'>

/** Sem situação escrita o posto está ativo. */
export const postoAtivo = (posto: Pick<Posto, 'status'> | null | undefined): boolean =>
  !!posto && (posto.status ?? '').trim().toLowerCase() !== POSTO_INATIVO.toLowerCase()

/** Os que se pode escolher, mais o já escolhido: um formulário antigo continua mostrando o seu posto. */
export const postosAtivos = <P extends PostoComSituacao>(postos: readonly P[], escolhidoId?: string | null): P[] =>
  postos.filter(posto => postoAtivo(posto) || posto?.id === escolhidoId)
