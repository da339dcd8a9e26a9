/*
 * Builds the shift that a declared coverage creates or updates for the person covering. What that
 * person's existing shift already says comes first, then the absent person's shift, then their
 * lotação. The result always awaits confirmation, so a caller must leave out shifts whose coverage
 * was already decided.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { turnoPublicado } from '@/escalas/agenda/turno'
import { horarioDaJornada } from '@/escalas/conferir/periodosDeTrabalho'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Turno } from '@/escalas/tipos'
import type { CoberturaDaBatida } from '../../tipos'

interface Cobertura {
  cobertura: Omit<CoberturaDaBatida, 'origem'>
  pessoa: Pick<Funcionario, 'id' | 'nome' | 'cargo'>
  /** O turno que ela já tinha neste posto e neste dia. */
  atual?: Turno | null
  /** De quem faltou: é o horário dele que se cobre. */
  turno?: Turno | null
  /**
   * Those of the absent person, not of the one covering.
   */
  lotacoes?: readonly Lotacao[]
}

export function turnoDaCobertura({ cobertura, pessoa, atual, turno, lotacoes = [] }: Cobertura): Omit<Turno, 'id'> {
  const { postoId, dia, noLugarDeId, noLugarDeNome } = cobertura
  const lotacao = lotacoes.find(lotacao => lotacao.postoId === postoId && lotacaoEmVigor(lotacao))
  // `||` lets an empty text fall through to the next source. With no shift and a lotação of
  // 08:00–17:00, the hours come from that journey; with neither, `horario` is empty.
  return {
    postoId,
    data: dia,
    funcionarioId: pessoa.id,
    funcionarioNome: pessoa.nome,
    funcao: atual?.funcao || turno?.funcao || pessoa.cargo || '',
    horario: atual?.horario || turno?.horario || (lotacao && horarioDaJornada(jornadaNaData(lotacao, dia))) || '',
    estado: atual && turnoPublicado(atual) ? atual.estado : 'publicado',
    vinculo: atual?.vinculo ?? 'clt',
    origem: 'avulso',
    cobre: atual?.cobre ?? { funcionarioId: noLugarDeId, nome: noLugarDeNome },
    coberturaDoRelogio: { situacao: 'a_confirmar' },
  }
}
