import { ehInativo, fechouNumDia } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { type ComPassado, naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'

export const POSTO_ATIVO = 'Ativo'
export const POSTO_INATIVO = 'Inativo'

type PostoComSituacao = Pick<Posto, 'id' | 'status'>
type PostoNoTempo = ComPassado & { status?: string | null; fechaEm?: Dia | null }

/** Sem situação escrita o posto está ativo. */
export const postoAtivo = (posto: Pick<PostoNoTempo, 'status'> | null | undefined): boolean =>
  !!posto && !ehInativo(posto.status)

export const abertoNoDia = (posto: PostoNoTempo, dia: Dia): boolean =>
  postoAtivo(naData(posto, dia)) && !(posto.fechaEm && dia >= posto.fechaEm)

/** Do que fechou antes de isso se lembrar só se sabe que hoje está fechado: os dias que passaram contam como de trabalho. */
export const estavaDesativado = (posto: PostoNoTempo, dia: Dia): boolean =>
  !abertoNoDia(posto, dia) && (dia >= hoje() || fechouNumDia(posto, dia))

/** Os que se pode escolher, mais o já escolhido: um formulário antigo continua mostrando o seu posto. */
export const postosAtivos = <P extends PostoComSituacao>(postos: readonly P[], escolhidoId?: string | null): P[] =>
  postos.filter(posto => postoAtivo(posto) || posto?.id === escolhidoId)
