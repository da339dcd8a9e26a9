/*
 * Works out how many night minutes each employee has per month from the schedule alone. It indexes
 * assignments, posts, absences and vacations once, expands each night worker's schedule into days
 * across the requested months, and then adds up those days month by month.
 */
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { diasDoMes, type Mes } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { minutosNoturnosDaJornada, temTrabalhoNoturno } from '@/escalas/jornada/escala'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { diasDaEscala } from '@/escalas/valendo/diasDaEscala'

export interface NoitesDoMes {
  pessoa: Funcionario
  mes: Mes
  /**
   * Above zero in what noitesDaEscala returns, since months without night work are omitted.
   */
  minutos: number
}

/** Quanto cada um trabalhou de noite, pela escala: o que o livro do posto dizia antes de haver relógio. */
export function noitesDaEscala(meses: readonly Mes[], acervo: Acervo): NoitesDoMes[] {
  const lotacaoDe = lotacaoAtivaPorPessoa(acervo<Lotacao>('escalas'))
  const postos = mapaPorId(acervo<Posto>('postos'))
  const ausencias = porPessoa(acervo<Ocorrencia>('ocorrencias'))
  const ferias = porPessoa(acervo<Ferias>('ferias'))
  const config = acervo<{ id: string } & NonNullable<FeriadosDoAmbiente>>('config').find(({ id }) => id === 'dp')
  return acervo<Funcionario>('funcionarios').flatMap(pessoa => {
    const lotacao = lotacaoDe.get(pessoa.id)
    // Leaves early, before the costly expansion of days, for whoever has no active assignment, no
    // night work or no employment bond.
    if (!lotacao || !temTrabalhoNoturno(lotacao) || !ehEmpregado(pessoa)) return []
    // One call covers all the months. Days before admission are dropped first; without an
    // admission date the empty text lets every day through.
    const dias = diasDaEscala({
      ficha: pessoa,
      lotacoes: [lotacao],
      postos: [postos.get(lotacao.postoId)!],
      turnos: [],
      ocorrencias: ausencias.get(pessoa.id) ?? [],
      ferias: ferias.get(pessoa.id) ?? [],
      config,
      dias: meses.flatMap(diasDoMes).filter(dia => dia >= (pessoa.admissao ?? '')),
    })
    return meses.flatMap(mes => {
      // A day whose night minutes come back null adds 0 to the sum.
      const minutos = somaDe(
        dias.filter(({ dia }) => dia.startsWith(mes)),
        ({ entrada, saida }) => minutosNoturnosDaJornada({ horaEntrada: entrada ?? '', horaSaida: saida ?? '' }) ?? 0,
      )
      return minutos ? { pessoa, mes, minutos } : []
    })
  })
}
