/*
 * Works out, for one person and one month, the line shown in the list and the data that the paper
 * and the signature envelope carry. The month's shared data is indexed once, then each line
 * combines the person's records with their schedule, asks the frequency calculation for the hours,
 * and finds out where they worked and for which client. The same result feeds the totals, the
 * paper's parameters and the retrato used later to detect changes, so all three rest on one
 * calculation. A remembered variant avoids redoing lines whose inputs stayed the same.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { daPessoa, porPessoa, type RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { semLotacao } from '@/escalas/jornada/semPosto'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { type ApuracaoDoMes, contarDiasTrabalhados } from '../frequencia/apurarMes'
import { desconsideradasPorDia } from '../frequencia/desconsideradasPorDia'
import {
  type ContextoDaFrequencia,
  type FrequenciaDaPessoa,
  frequenciaDaPessoa,
} from '../frequencia/frequenciaDaPessoa'
import { leitorDosLugares } from './lugaresDoMes'
import type { ParametrosDoEspelho } from './papel/parametros'
import { retratoDoMes } from './retratoDoMes'

/** O que o papel e o envio para assinatura levam de uma pessoa. */
export interface PessoaDoEspelho {
  ficha: Funcionario
  params: ParametrosDoEspelho
  principal: PostoDaPessoa
  /** Todas as do mês, por ordem de chegada, com o cliente que o posto tinha. */
  lotacoes: readonly PostoDaPessoa[]
  jornada: string
  retrato: string
}

export interface LinhaDoEspelho extends PostoDaPessoa {
  func: Funcionario
  tipoJornada: string
  outrasLotacoes: number
  /** Nenhuma batida e nenhum lançamento à mão. */
  semRegistro: boolean
  semBatida: boolean
  diasTrabalhados: number
  trabalhadoMin: number
  esperadoMin: number
  saldoMin: number
  freq: ApuracaoDoMes
  frequencia: FrequenciaDaPessoa
  pessoaDoEspelho: PessoaDoEspelho
}

/** No posto quando ele era do cliente, se os dois se escolheram. */
export const esteveEm = ({ pessoaDoEspelho }: LinhaDoEspelho, clienteId: string, postoId: string): boolean =>
  (!clienteId && !postoId) ||
  pessoaDoEspelho.lotacoes.some(
    lugar => (!clienteId || lugar.clienteId === clienteId) && (!postoId || lugar.postoId === postoId),
  )

/** O que não muda com uma batida nova. */
export interface BaseDoEspelho
  extends Pick<ContextoDaFrequencia, 'mes' | 'calendarios' | 'contratos' | 'tolerancias' | 'diarias'> {
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  empresas: readonly Empresa[]
  agora: Date
}

/**
 * Months are compared as text, which works because year and month come first and are zero-padded.
 * A missing admission becomes an empty text, sorts before any month and does not exclude the
 * person.
 */
export const temEspelhoNoMes = (pessoa: Funcionario, mes: Mes, agora: Date): boolean =>
  !ehFreelancer(pessoa) && contaNoMes(pessoa, mes, diaNoFuso(agora)) && (pessoa.admissao ?? '').slice(0, 7) <= mes

/**
 * Build it once per base and reuse it: the schedules and companies are indexed here, outside the
 * per-person work.
 */
export function montadorDoEspelho(base: BaseDoEspelho) {
  const { mes: competencia, agora } = base
  const [ano, mes] = competencia.split('-').map(Number) as [number, number]
  const escalas = porPessoa(base.escalas)
  const { lugaresDe, mudancasDe } = leitorDosLugares(base, competencia)
  const empresas = mapaPorId(base.empresas)
  // Serves as fallback when the person's own company is not found; with several registered, none
  // is presumed.
  const unica = base.empresas.length === 1 ? base.empresas[0] : undefined

  /** Os turnos publicados só decidem quem se atrasou, e não as horas: a lista passa sem eles, o papel não. */
  function linhaDe(func: Funcionario, registros: RegistrosDoPonto, turnos?: readonly Turno[]): LinhaDoEspelho {
    // The indexed escalas must come after base in the spread, because base holds a plain list
    // under the same name.
    const contexto = { ...base, ...registros, escalas, turnos }
    const frequencia = frequenciaDaPessoa(contexto, func, agora)
    const { freq, escala, escalaInfo: jornada, turnosBatidos: marks, meusAjustes } = frequencia
    const delas = daPessoa(escalas, func.id)
    const lotacoes = lugaresDe(delas, func)
    // Prefers the latest stay at the posto of the current schedule, as the same posto may appear
    // twice with different clients. If it is not among the month's places, the last one stands in;
    // without a scheduled posto, the empty lotação is used.
    const noUltimo =
      lotacoes.findLast(lugar => lugar.postoId === escala?.postoId) ?? (escala?.postoId && lotacoes.at(-1))
    const { postoId, postoNome, clienteId, clienteNome } = noUltimo || semLotacao()
    const principal = { postoId, postoNome, clienteId, clienteNome }
    const postos = new Set(lotacoes.map(lugar => lugar.postoId))
    // The history is asked for just when there was more than one posto, and the main name covers
    // the case where it has nothing to tell. Someone who moved gets Almoxarifado until 15/03 and
    // Portaria from 16/03.
    const ondeEsteve = (postos.size > 1 && mudancasDe(delas, func)) || postoNome
    const tipoJornada = escala?.tipoJornada ?? ''
    const empresa = empresas.get(empresaNoMes(func, competencia) ?? '') ?? unica
    const desconsideradas = desconsideradasPorDia(daPessoa(registros.pontos, func.id), competencia, jornada)
    const params = {
      funcionario: func,
      escala,
      jornada,
      postoNome: ondeEsteve,
      ano,
      mes,
      marks,
      desconsideradas,
      empresa,
      freq,
    }
    // semRegistro is stricter than semBatida: a presence entered by hand leaves semBatida true but
    // semRegistro false. The postos are counted as a set, so two stays at the same one do not add
    // to outrasLotacoes.
    return {
      ...principal,
      func,
      tipoJornada,
      freq,
      frequencia,
      outrasLotacoes: Math.max(0, postos.size - 1),
      semRegistro: !marks.length && !meusAjustes.size && !freq.externos,
      semBatida: !marks.length,
      diasTrabalhados: contarDiasTrabalhados(freq),
      trabalhadoMin: freq.horasTrabalhadasMin,
      esperadoMin: freq.cargaEsperadaMin,
      saldoMin: freq.saldoMin,
      pessoaDoEspelho: {
        ficha: func,
        params,
        principal,
        lotacoes,
        jornada: tipoJornada,
        retrato: retratoDoMes(frequencia),
      },
    }
  }

  // Hands the memory just this person's slice of each record, so that someone else's punch need
  // not cost a new calculation. No published shifts are passed on, so lateness in these lines is
  // judged without them.
  function linhaLembrada(func: Funcionario, registros: RegistrosDoPonto, memoria: MemoriaPorPessoa<LinhaDoEspelho>) {
    const { pontos, ocorrencias, ajustes, ferias } = registros
    const dela = [pontos, ocorrencias, ajustes, ferias].map(deTodos =>
      daPessoa<{ funcionarioId: string }>(deTodos, func.id),
    )
    return memoria(func.id, [base, func, dela], () => linhaDe(func, registros))
  }

  return { linhaDe, linhaLembrada }
}
