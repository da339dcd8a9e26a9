/*
 * Builds one common contact record out of employees and event providers, then works out filter
 * options, filtering and the next action from those records. The two builders run first; both pass
 * the phone through telefoneDaFicha, which fills four fields that must stay consistent with one
 * another. opcoesDosFiltros and filtrarPessoas read only the finished records, so a person's posts
 * and clients are resolved once, at build time. acaoDaPessoa then compares conversaChave with the
 * sets the caller supplies. Nothing here is kept between calls.
 */
import type { Prestador } from '@/cadastro/prestador'
import { SITUACAO_DESLIGADO, situacaoNaData } from '@/cadastro/situacaoDaPessoa'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { aparado } from '@/data/texto/basico'
import { filtrarPorValores, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { celularValido, chaveDaConversa, finalDoTelefone } from '../../conversas/telefone'

export type TipoDePessoa = 'colaborador' | 'prestador'

/** Alguém do cadastro com quem o número do escritório pode falar, ou por que não pode. */
export interface PessoaParaConversa {
  tipo: TipoDePessoa
  id: string
  nome: string
  /** Como está no cadastro; nulo quando não é um celular que sirva. */
  telefone: string | null
  /**
   * Filled even when the number was rejected, from the raw text, so it does not prove that
   * telefone is set.
   */
  telefoneFinal: string
  /**
   * The reason to show when there is no usable phone; telefoneDaFicha leaves it null exactly when
   * telefone is filled.
   */
  semTelefone: string | null
  /** "" sem um celular que sirva. */
  conversaChave: string
  funcoes: string[]
  situacao: string
  postoIds: string[]
  clienteIds: string[]
  empresaId: string
}

export const ROTULOS_DE_QUEM: Readonly<Record<TipoDePessoa, string>> = {
  colaborador: 'Funcionário',
  prestador: 'Prestador de eventos',
}

/**
 * Accepts an unknown value because the stored field may not be a list: a non-array gives an empty
 * list, and entries that are not strings are dropped.
 */
const textos = (valores: unknown): string[] =>
  Array.isArray(valores) ? valores.filter(v => typeof v === 'string') : []
/**
 * Drops undefined and empty entries and keeps the first appearance of the rest: ['a', undefined,
 * 'a', 'b'] gives ['a', 'b'].
 */
const distintos = (valores: readonly (string | undefined)[]): string[] => {
  const [primeiro] = valores
  // Quase toda lista tem um só: criar três conjuntos por pessoa pesa numa equipe de milhares.
  if (valores.length < 2) return primeiro ? [primeiro] : []
  return [...new Set(valores.filter((valor): valor is string => !!valor))]
}

type TelefoneDaFicha = Pick<PessoaParaConversa, 'telefone' | 'telefoneFinal' | 'semTelefone' | 'conversaChave'>

/**
 * Keeps two forms of the number: telefone is the trimmed text of the record, while conversaChave
 * is derived from what celularValido returned. On failure both are blanked together and
 * semTelefone tells an empty field apart from one that was filled in wrongly.
 */
export function telefoneDaFicha(guardado: unknown): TelefoneDaFicha {
  const texto = aparado(guardado)
  const numero = celularValido(texto)
  const telefoneFinal = finalDoTelefone(numero || texto)
  if (numero) return { telefone: texto, telefoneFinal, semTelefone: null, conversaChave: chaveDaConversa(numero) }
  const semTelefone = texto
    ? 'Celular do cadastro incompleto ou inválido — corrija a ficha.'
    : 'Sem celular no cadastro.'
  return { telefone: null, telefoneFinal, semTelefone, conversaChave: '' }
}

/**
 * Guards the id at run time despite the type, since it is later used as a lookup key and as the
 * identity of the contact.
 */
const temId = <T extends { id: string }>(registro: T): boolean => typeof registro.id === 'string' && registro.id !== ''
/**
 * A missing or empty status counts as active, so old or partial schedules still link the person to
 * a post.
 */
const estaAtiva = ({ status }: Pick<Lotacao, 'status'>): boolean => (status || 'Ativo') === 'Ativo'

export type FichaParaConversa = Pick<
  Funcionario,
  'id' | 'nome' | 'tel' | 'cargo' | 'empresaId' | 'vinculo' | 'tipoJornada' | 'status' | 'desligamentoEm'
>
export type EscalaParaConversa = Pick<Lotacao, 'funcionarioId' | 'postoId' | 'status' | 'tipoJornada'>

/** Quem trabalha por diária fica de fora, e só é contado. */
export function colaboradoresParaConversa(
  funcionarios: readonly FichaParaConversa[],
  escalas: readonly EscalaParaConversa[],
  referencia: Dia,
  postos: readonly Pick<Posto, 'id' | 'clienteId'>[],
): { pessoas: PessoaParaConversa[]; freelancersFora: number } {
  // Both indexes are built before the loop, so each person costs a lookup instead of a scan over
  // all schedules and posts.
  const porPessoa = agruparPor(escalas, ({ funcionarioId }) => funcionarioId)
  const porPosto = mapaPorId(postos)
  const pessoas: PessoaParaConversa[] = []
  let freelancersFora = 0
  for (const ficha of funcionarios.filter(temId)) {
    const dela = porPessoa.get(ficha.id) ?? []
    // The freelancer test receives all of the person's schedules, inactive ones included. It comes
    // before the dismissal test, so a dismissed freelancer is still counted in freelancersFora,
    // whereas other dismissed people leave no trace in the result.
    if (ehFreelancer(ficha) || temEscalaDeFreelancer(ficha.id, dela)) {
      freelancersFora++
      continue
    }
    const situacao = situacaoNaData(ficha, referencia)
    if (situacao === SITUACAO_DESLIGADO) continue
    // Inactive schedules become undefined and distintos removes them: two active at post A and one
    // inactive at post B give ['A'].
    const postoIds = distintos(dela.map(escala => (estaAtiva(escala) ? escala.postoId : undefined)))
    // clienteIds follows from postoIds, so only active schedules lead to a client. A post absent
    // from postos stays in postoIds but adds no client, and two posts of one client give a single
    // id.
    pessoas.push({
      tipo: 'colaborador',
      id: ficha.id,
      nome: aparado(ficha.nome) || 'Sem nome',
      ...telefoneDaFicha(ficha.tel),
      funcoes: distintos([aparado(ficha.cargo)]),
      situacao,
      postoIds,
      clienteIds: distintos(postoIds.map(id => porPosto.get(id)?.clienteId)),
      empresaId: aparado(ficha.empresaId),
    })
  }
  return { pessoas, freelancersFora }
}

/**
 * Providers get empty posts, clients and company, so they add nothing to those filter options.
 * Their situation is the stored status as it stands, not one worked out for a date, and nobody is
 * left out because of it.
 */
export const prestadoresParaConversa = (
  prestadores: readonly Pick<Prestador, 'id' | 'nome' | 'telefone' | 'funcoes' | 'status'>[],
): PessoaParaConversa[] =>
  prestadores.filter(temId).map(({ id, nome, telefone, funcoes, status }) => ({
    tipo: 'prestador',
    id,
    nome: aparado(nome) || 'Sem nome',
    ...telefoneDaFicha(telefone),
    funcoes: textos(funcoes),
    situacao: aparado(status) || 'Ativo',
    postoIds: [],
    clienteIds: [],
    empresaId: '',
  }))

/**
 * FiltrosDasPessoas is inferred from this object, so a new filter starts here and then needs its
 * own entry in filtrarPessoas to have an effect.
 */
export const FILTROS_VAZIOS = { quem: '', posto: '', cliente: '', empresa: '', funcao: '', situacao: '' }
export type FiltrosDasPessoas = typeof FILTROS_VAZIOS

/** Só o que alguma das pessoas tem: um filtro que nunca acha ninguém não se oferece. */
export function opcoesDosFiltros(
  pessoas: readonly PessoaParaConversa[],
  postos: readonly Pick<Posto, 'id' | 'nome'>[],
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[],
  empresas: readonly Pick<Empresa, 'id' | 'nome' | 'nomeFantasia'>[],
) {
  // Filters the records by the ids in use, not the other way round: an id with no matching record
  // yields no option, and a record nobody uses is not offered.
  const emUso = <T extends { id: string }>(
    registros: readonly T[],
    ids: readonly string[],
    nomeDe: (registro: T) => string | undefined,
    vazio: string,
  ) => {
    const usados = new Set(ids)
    return opcoesDistintas(
      registros.filter(({ id }) => usados.has(id)),
      ({ id }) => id,
      (_, registro) => nomeDe(registro),
      vazio,
    )
  }
  return {
    postos: emUso(
      postos,
      pessoas.flatMap(p => p.postoIds),
      ({ nome }) => nome,
      'Posto sem nome',
    ),
    clientes: emUso(
      clientes,
      pessoas.flatMap(p => p.clienteIds),
      ({ nome }) => nome,
      'Cliente sem nome',
    ),
    empresas: emUso(
      empresas,
      pessoas.map(p => p.empresaId),
      ({ nomeFantasia, nome }) => nomeFantasia || nome,
      'Empresa sem nome',
    ),
    funcoes: opcoesDosValores(
      pessoas.flatMap(p => p.funcoes),
      funcao => funcao,
    ),
    situacoes: opcoesDosValores(pessoas, p => p.situacao),
  }
}

/**
 * Posts, clients and roles are read as lists, since one person may have several; the other three
 * criteria read a single value.
 */
export const filtrarPessoas = (
  pessoas: readonly PessoaParaConversa[],
  { quem, posto, cliente, empresa, funcao, situacao }: FiltrosDasPessoas,
): PessoaParaConversa[] =>
  filtrarPorValores(pessoas, [
    { valor: quem, de: p => p.tipo },
    { valor: posto, de: p => p.postoIds },
    { valor: cliente, de: p => p.clienteIds },
    { valor: empresa, de: p => p.empresaId },
    { valor: funcao, de: p => p.funcoes },
    { valor: situacao, de: p => p.situacao },
  ])

export type AcaoDaPessoa =
  { tipo: 'abrir'; conversaId: string } | { tipo: 'comecar' } | { tipo: 'desligado'; motivo: string }

/**
 * The order of the tests decides the result. Without a phone nothing else matters; an existing
 * conversation opens even for someone in pediramSair; only then does the opt-out block starting a
 * new one.
 */
export function acaoDaPessoa(
  { telefone, conversaChave, semTelefone }: PessoaParaConversa,
  conversas: ReadonlySet<string>,
  pediramSair: ReadonlySet<string> = new Set(),
): AcaoDaPessoa {
  if (!telefone || !conversaChave)
    return { tipo: 'desligado', motivo: semTelefone || 'Sem celular válido no cadastro.' }
  if (conversas.has(conversaChave)) return { tipo: 'abrir', conversaId: conversaChave }
  if (pediramSair.has(conversaChave))
    return { tipo: 'desligado', motivo: 'Escreveu SAIR: só volta a receber se ela mesma escrever VOLTAR.' }
  return { tipo: 'comecar' }
}

const LETRAS = 'abcdefghijklmnopqrstuvwxyz0123456789'

/**
 * Draws 20 characters out of 36. acaso must return a value from 0 up to but not including 1: 0.5
 * gives index 18, the letter 's', while 1 would give index 36, which holds no letter and would
 * shorten the id.
 */
export const idAleatorio = (acaso: () => number = Math.random): string =>
  Array.from({ length: 20 }, () => LETRAS[Math.floor(acaso() * LETRAS.length)]).join('')
