/*
 * Turns what was touched in an employee's form into a change to the dated contract, and yields the
 * list to save. The touched fields are compared with the stored record. The resulting differences
 * decide whether the S-2206 events are read, and they feed the check together with the answers
 * held in state. That check takes one of three paths: the first contract of someone paid by the
 * day, a correction of what is stored, or a new change from a given day. Nothing is written here,
 * since the caller receives either a list or a refusal.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { centavosDoTexto } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { autorDaMudanca } from '../contrato/autorDaMudanca'
import { diferencasARegistrar, diferencasNosDatados } from '../contrato/coerencia'
import {
  type DiferencaDoContrato,
  explicarCorrecao,
  type SituacoesDoS2206,
  termosDasDiferencas,
} from '../contrato/corrigirMudanca'
import { type Recusa, registrarMudancaDeContrato } from '../contrato/registrarMudanca'
import { ehMotivoDaMudanca, MOTIVOS_DA_MUDANCA, normalizarJornada } from '../contrato/termos'
import type { MudancaDeContrato, TermosDoContrato } from '../contrato/tipos'
import type { Funcionario } from '../tipos'
import type { RascunhoDoEsocial } from './blocoEsocial'
import { corrigirContrato, s2206ACaminho } from './correcaoDoContrato'

interface RespostasDaMudanca {
  correcao: boolean
  motivo: string
  motivoTexto: string
  aPartirDe: Dia
  dtEf: Dia
}

/**
 * The salary is still the text of the field, and an absent key means the person left that field
 * alone.
 */
type NoFormulario = Pick<Funcionario, 'cargo' | 'admissao' | 'desligamentoEm'> & {
  salario?: string
  esocial?: RascunhoDoEsocial
}

/** O formulário inteiro de quem recebia por diária, e o dia em que começa o seu contrato. */
interface Contratacao {
  dia: Dia
  form: NoFormulario
}

/**
 * A null list differs from an empty one: null tells the caller to leave the stored list untouched.
 */
interface ListaAGravar {
  ok: true
  /** Nula quando a guardada fica como está. */
  lista: MudancaDeContrato[] | null
  /** O dia cuja mudança se anulou. */
  anulada?: Dia
}

/** O salário, o cargo ou a jornada que a pessoa trocou no formulário, e o que ela diz da troca. */
export interface MudancaEmCurso {
  diferencas: DiferencaDoContrato[]
  respostas: RespostasDaMudanca
  responder: (respostas: Partial<RespostasDaMudanca>) => void
  aceitaEfeitoRetroativo: boolean
  explicacaoDaCorrecao: string[]
  conferir: () => ListaAGravar | Recusa
  recomecar: () => void
}

/**
 * Salary and working hours enter only when defined, because later code tests for the presence of
 * the key. The weekly hours have their first comma turned into a point before normalising, so
 * "37,5" goes in as "37.5", and missing hours go in as an empty string.
 */
function termosPropostos({ salario, cargo, esocial }: NoFormulario): TermosDoContrato {
  const jornada = esocial?.jornada
  return {
    cargo,
    ...(salario !== undefined && { salarioCentavos: centavosDoTexto(salario) }),
    ...(jornada !== undefined && {
      jornada: normalizarJornada({ ...jornada, qtdHrsSem: String(jornada?.qtdHrsSem ?? '').replace(',', '.') }),
    }),
  }
}

/** Nulas enquanto não se sabem. */
function useS2206ACaminho(funcionarioId: string | undefined): SituacoesDoS2206 | null {
  const { ator } = useAuth()
  // Without an id, a signed-in actor or the right to read the whole collection, the query points
  // at no collection, and the hook answers null instead of an empty result.
  const le = !!funcionarioId && ator !== null && leColecaoInteira('esocial_eventos', ator)
  const { data, carregando, erro } = useCollection(
    le ? 'esocial_eventos' : semColecao,
    onde('referencia.funcionarioId', '==', funcionarioId ?? ''),
  )
  if (!le || carregando || erro) return null
  return s2206ACaminho(data)
}

/** Os primeiros termos do contrato não mudam nada: corrigem o que de quem recebia por diária se tinha guardado com data. */
function comecarContrato(guardada: Funcionario, { dia, form }: Contratacao): ListaAGravar | Recusa {
  // The differences are measured against the record as stored, but the correction is applied to a
  // copy whose admission is the day the contract starts.
  const novo = termosDasDiferencas(diferencasNosDatados(guardada, termosPropostos(form)))
  return corrigirContrato({ ...guardada, admissao: dia }, novo, {})
}

/** `mexidos`: do formulário, só o que a pessoa mexeu. */
export function useMudancaDoContrato(
  guardada: Funcionario | null,
  mexidos: NoFormulario,
  contratacao: Contratacao | null,
): MudancaEmCurso {
  // The answers carry the id of the record they were given for, in "de".
  const [dadas, setDadas] = useState<Partial<RespostasDaMudanca> & { de?: string }>({})
  const diferencas = guardada && !contratacao ? diferencasARegistrar(guardada, termosPropostos(mexidos)) : []
  // The events are looked up only while there is a difference, so opening a record without
  // changing it starts no such query.
  const situacoes = useS2206ACaminho(diferencas.length ? guardada?.id : undefined)
  // Answers given for another record are ignored here, so moving from one employee to the next
  // starts again from the defaults.
  const desta = dadas.de === guardada?.id ? dadas : {}
  // The spread comes last so that given answers override the defaults. Until the person picks a
  // day, the start follows the current one.
  const respostas = { correcao: false, motivo: '', motivoTexto: '', aPartirDe: useHoje(), dtEf: '', ...desta }
  const { correcao, motivo, motivoTexto, aPartirDe, dtEf } = respostas
  const novo = termosDasDiferencas(diferencas)
  const aceitaEfeitoRetroativo =
    'salarioCentavos' in novo && ehMotivoDaMudanca(motivo) && MOTIVOS_DA_MUDANCA[motivo].aceitaDtEf

  function conferir(): ListaAGravar | Recusa {
    if (guardada && contratacao) return comecarContrato(guardada, contratacao)
    if (!guardada || !diferencas.length) return { ok: true, lista: null }
    // The situations may still be null here and are passed on as such, whereas the explanation
    // shown on screen replaces null with an empty object.
    if (correcao) return corrigirContrato(guardada, novo, situacoes)
    // Dates edited in the same form win over the stored ones, so the change is checked against the
    // admission and leaving dates about to be saved.
    const { admissao = guardada.admissao, desligamentoEm = guardada.desligamentoEm } = mexidos
    // An effect date typed earlier is left out once the reason or the differences no longer accept
    // one.
    const pedido = { motivo, motivoTexto, aPartirDe, novo, ...(aceitaEfeitoRetroativo && dtEf && { dtEf }) }
    const ficha = { ...guardada, admissao, desligamentoEm }
    const registrada = registrarMudancaDeContrato(ficha, pedido, autorDaMudanca(), hoje())
    // Success without a "vigencia" means the change of that day was cancelled out, so the day goes
    // along for the caller to know which.
    return registrada.ok && !registrada.vigencia ? { ...registrada, anulada: aPartirDe } : registrada
  }

  return {
    diferencas,
    respostas,
    // Merges into the answers of this record, not the raw state, so nothing given for another
    // employee is relabelled with this id.
    responder: novas => setDadas({ ...desta, ...novas, de: guardada?.id }),
    aceitaEfeitoRetroativo,
    explicacaoDaCorrecao: guardada && correcao ? explicarCorrecao(guardada, diferencas, situacoes ?? {}) : [],
    conferir,
    recomecar: () => setDadas({}),
  }
}
