import type { FeriasConferidas } from '../conferir/ausencias'
import type { TurnoConferido } from '../conferir/periodosDeTrabalho'
import type { PessoaNaRegua } from '../conferir/reguaDaLei'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import type { Lotacao } from '../tipos'

/** O que é preciso saber de alguém para mexer nos dias dele. */
export interface DadosDaPessoa {
  ficha?: PessoaNaRegua | null
  escalas: readonly Lotacao[]
  turnos: readonly TurnoConferido[]
  ferias: readonly FeriasConferidas[]
  ocorrencias: readonly Ausencia[]
}
