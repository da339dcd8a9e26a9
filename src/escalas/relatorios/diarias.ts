/*
 * Lists the daily jobs of people who work as freelancers, by person and by post. diariasDaPessoa
 * joins the turns that stand with the days foreseen by the schedule, and prestadoresDoPosto finds
 * who worked or is allocated at a post and keeps only their days there. Both draw on
 * registrosDaPessoa, which narrows the shared data to one person.
 */
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { horarioDaJornada } from '../conferir/periodosDeTrabalho'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Turno } from '../tipos'
import {
  type DadosDosPapeisDaEscala,
  peloId,
  registrosDaPessoa,
  SEM_NOME,
  turnoDePrestador,
  turnoNoPeriodo,
} from './dadosDosPapeis'
import { diasDaPessoa, turnoValendo } from './diasDaPessoa'

export interface DiariaDoPrestador {
  dataISO: Dia
  postoId: string
  horario: string | null
  /**
   * False for days that are only foreseen by the schedule, as no turn exists to be accepted.
   */
  aceita: boolean
}

/**
 * One sign is enough: a confirmed state, presence given by hand, a late arrival acknowledged, or a
 * coverage confirmed by the clock.
 */
const aceita = ({ estado, presencaManual, veioAfinal, coberturaDoRelogio }: Turno): boolean =>
  estado === 'confirmado' || !!presencaManual || !!veioAfinal || coberturaDoRelogio?.situacao === 'confirmada'

export function diariasDaPessoa(dados: DadosDosPapeisDaEscala, funcionarioId: string): DiariaDoPrestador[] {
  const registros = registrosDaPessoa(dados, funcionarioId)
  const { escalas, turnos } = registros
  const dosTurnos = turnos
    .filter(turno => turnoValendo(turno) && turno.postoId && turnoNoPeriodo(turno, dados))
    .map(turno => ({
      dataISO: turno.data,
      postoId: turno.postoId,
      horario:
        turno.horario || horarioDaJornada(escalas.find(lotacao => lotacao.postoId === turno.postoId) ?? {}) || null,
      aceita: aceita(turno),
    }))
  // Uses the unfiltered turns, so a refused turn also blocks the foreseen day. Otherwise the
  // schedule would bring back as pending a day the person turned down.
  const comTurno = new Set(turnos.map(({ data }) => data))
  const previstas = diasDaPessoa(registros).flatMap(({ dataISO, situacao, postoId, horario }) =>
    situacao === 'trabalha' && postoId && !comTurno.has(dataISO) ? { dataISO, postoId, horario, aceita: false } : [],
  )
  return [...dosTurnos, ...previstas].sort(
    (a, b) => compararTexto(a.dataISO, b.dataISO) || compararTexto(a.postoId, b.postoId),
  )
}

/** Como se chama e o que faz quem pode nem ter ficha. */
export function quemEOPrestador(dados: DadosDosPapeisDaEscala, funcionarioId: string, postoId?: string) {
  const { escalas, turnos } = registrosDaPessoa(dados, funcionarioId)
  const pessoa = peloId(dados.funcionarios, funcionarioId)
  // With a post, only its standing turns are considered; without one, even a refused turn can
  // supply the name and role. The latest date wins.
  const ultimo = turnos
    .filter(turno => !postoId || (turno.postoId === postoId && turnoValendo(turno)))
    .sort((a, b) => compararTexto(b.data, a.data))[0]
  return {
    nome: pessoa?.nome || ultimo?.funcionarioNome || escalas.find(l => l.funcionarioNome)?.funcionarioNome || '',
    funcao: ultimo?.funcao || pessoa?.cargo || '',
  }
}

export interface PrestadorDoPosto {
  funcionarioId: string
  nome: string
  funcao: string
  diarias: DiariaDoPrestador[]
}

export function prestadoresDoPosto(dados: DadosDosPapeisDaEscala, postoId: string): PrestadorDoPosto[] {
  // A turn counts if either the turn itself or the person's record marks a freelancer, so someone
  // without a record is still found.
  const comTurno = dados.turnos.filter(
    t => t.postoId === postoId && turnoValendo(t) && turnoDePrestador(t, peloId(dados.funcionarios, t.funcionarioId)),
  )
  const lotados = dados.escalas.filter(
    l => l.postoId === postoId && lotacaoEmVigor(l) && ehFreelancer({ tipoJornada: l.tipoJornada }),
  )
  // Someone with both turns and an allocation at the post appears once.
  return [...new Set([...comTurno, ...lotados].map(({ funcionarioId }) => funcionarioId))]
    .map(funcionarioId => {
      const { nome, funcao } = quemEOPrestador(dados, funcionarioId, postoId)
      // The days are worked out across all posts before filtering, so a turn elsewhere still
      // suppresses the foreseen day at this post.
      const diarias = diariasDaPessoa(dados, funcionarioId).filter(diaria => diaria.postoId === postoId)
      return { funcionarioId, nome: nome || SEM_NOME, funcao, diarias }
    })
    .filter(({ diarias }) => diarias.length)
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
