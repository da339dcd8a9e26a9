import type { Dia } from '@/data/calendario/dias'
import type { FeriasConferidas } from '../conferir/ausencias'
import type { TurnoConferido } from '../conferir/periodosDeTrabalho'
import type { PessoaNaRegua } from '../conferir/reguaDaLei'
import { diasDaConta } from '../conferir/semana'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import type { Lotacao, LotacaoValendo } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { lotacoesValendo } from '../valendo/lotacoesValendo'

/** O que é preciso saber de alguém para mexer nos dias dele. */
export interface DadosDaPessoa {
  ficha?: PessoaNaRegua | null
  escalas: readonly Lotacao[]
  turnos: readonly TurnoConferido[]
  ferias: readonly FeriasConferidas[]
  ocorrencias: readonly Ausencia[]
  expedientes: Expedientes
}

/** Estas lotações dela, como valem nas semanas que a lei soma a quem mexe nestes dias. */
export function valendoNasSemanas(
  lotacoes: readonly Lotacao[],
  dias: readonly Dia[],
  { turnos, expedientes }: Pick<DadosDaPessoa, 'turnos' | 'expedientes'>,
): LotacaoValendo[] {
  const janela = diasDaConta(dias)
  return janela ? lotacoesValendo(lotacoes, { de: janela.deISO, ate: janela.ateISO }, { turnos, expedientes }) : []
}
