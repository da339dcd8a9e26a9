/*
 * Builds the list of people who can receive a badge and everything the screen needs to narrow it
 * down. Staff records are joined once with their assignments, posts and clients; the filter
 * options and the filtering then work on that joined list, so names are not looked up again. The
 * day is passed in throughout, so being active, the situation and CNV expiry are judged on the
 * same date. Warnings are worked out separately, per person and model.
 */
import {
  estaAtivaEm,
  SITUACAO_AFASTADO,
  SITUACAO_ATIVO,
  SITUACAO_FERIAS,
  situacaoNaData,
} from '@/cadastro/situacaoDaPessoa'
import type { Cliente, Empresa, Funcionario, SituacaoDaFicha } from '@/cadastro/tipos'
import { semFreelancers } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { filtrarPorValores, type OpcaoDeFiltro, opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { ModeloDeCracha } from '../tipos'

/**
 * Ids and names already resolved. A client that cannot be found leaves an empty name.
 */
export interface PostoDaPessoa {
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
}

export interface PessoaDaEmissao {
  ficha: Funcionario
  /**
   * Empty for someone with no assignment; that person still appears in the list.
   */
  lotacoes: PostoDaPessoa[]
}

interface Cadastros {
  fichas: readonly Funcionario[]
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[]
}

/** Quem pode receber um crachá: está no quadro hoje e não trabalha por diária. */
export function pessoasDaEmissao({ fichas, lotacoes, postos, clientes }: Cadastros, dia: Dia): PessoaDaEmissao[] {
  const postoDe = mapaPorId(postos)
  const clienteDe = mapaPorId(clientes)
  const daPessoa = agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId)
  // The sort reorders the new array made by filter, so the caller's read-only records keep their
  // order.
  return semFreelancers(fichas)
    .filter(ficha => estaAtivaEm(ficha, dia))
    .sort((a, b) => compararTexto(a.nome, b.nome))
    .map(ficha => ({
      ficha,
      lotacoes: (daPessoa.get(ficha.id) ?? []).map(({ postoId, postoNome = '' }) => {
        // When the post is not found, the name kept in the assignment is used and the client stays
        // empty: an unknown post with postoNome 'Portaria' gives 'Portaria' and clienteId ''. A
        // post found with an empty name keeps it, since ?? replaces just null and undefined.
        const posto = postoDe.get(postoId)
        const clienteId = posto?.clienteId ?? ''
        return {
          postoId,
          postoNome: posto?.nome ?? postoNome,
          clienteId,
          clienteNome: clienteDe.get(clienteId)?.nome ?? '',
        }
      }),
    }))
}

/**
 * The keys also define FiltrosDaEmissao, so a filter added here makes the compiler ask for its
 * options in opcoesDosFiltros.
 */
export const SEM_FILTROS = { busca: '', posto: '', cliente: '', empresa: '', funcao: '', situacao: '' }
export type FiltrosDaEmissao = typeof SEM_FILTROS

/**
 * Fixes the order of the options on screen. A situation outside these three would not be offered.
 */
const ORDEM_DAS_SITUACOES: readonly SituacaoDaFicha[] = [SITUACAO_ATIVO, SITUACAO_FERIAS, SITUACAO_AFASTADO]

/**
 * Options come from the people given, not from the full registers, so a post or company with
 * nobody listed is not offered.
 */
export function opcoesDosFiltros(
  pessoas: readonly PessoaDaEmissao[],
  empresas: readonly Empresa[],
  dia: Dia,
): Record<Exclude<keyof FiltrosDaEmissao, 'busca'>, OpcaoDeFiltro[]> {
  const lotacoes = pessoas.flatMap(pessoa => pessoa.lotacoes)
  const fichas = pessoas.map(({ ficha }) => ficha)
  const nomeDaEmpresa = new Map(empresas.map(({ id, nome }) => [id, nome]))
  // Computed for the given day with the same function filtrarPessoas uses, so each option offered
  // matches somebody.
  const situacoes = new Set(fichas.map(ficha => situacaoNaData(ficha, dia)))
  return {
    posto: opcoesDistintas(
      lotacoes,
      ({ postoId }) => postoId,
      (_, { postoNome }) => postoNome,
      'posto sem nome',
    ),
    cliente: opcoesDistintas(
      lotacoes,
      ({ clienteId }) => clienteId,
      (_, { clienteNome }) => clienteNome,
      'cliente sem nome',
    ),
    empresa: opcoesDistintas(
      fichas,
      ({ empresaId }) => empresaId,
      id => nomeDaEmpresa.get(id),
      'empresa não cadastrada',
    ),
    funcao: opcoesDosValores(fichas, ({ cargo }) => cargo),
    situacao: ORDEM_DAS_SITUACOES.filter(situacao => situacoes.has(situacao)).map(nome => ({ id: nome, nome })),
  }
}

export function filtrarPessoas(
  pessoas: readonly PessoaDaEmissao[],
  { busca, posto, cliente, empresa, funcao, situacao }: FiltrosDaEmissao,
  dia: Dia,
): PessoaDaEmissao[] {
  // Posts and clients give a list of ids because one person can have several assignments; the
  // other filters compare a single value.
  const filtradas = filtrarPorValores(pessoas, [
    { valor: posto, de: ({ lotacoes }) => lotacoes.map(({ postoId }) => postoId) },
    { valor: cliente, de: ({ lotacoes }) => lotacoes.map(({ clienteId }) => clienteId) },
    { valor: empresa, de: ({ ficha }) => ficha.empresaId },
    { valor: funcao, de: ({ ficha }) => ficha.cargo },
    { valor: situacao, de: ({ ficha }) => situacaoNaData(ficha, dia) },
  ])
  return buscarEOrdenar(filtradas, busca, ({ ficha }) => ficha.nome, {
    // Lets the search find people by registration number and post name as well. A missing number
    // joins as an empty string, not as the word undefined.
    extraDe: ({ ficha, lotacoes }) => [ficha.matricula, ...lotacoes.map(({ postoNome }) => postoNome)].join(' '),
  })
}

export interface AvisoDaPessoa {
  texto: string
  /**
   * False just for the missing photo; the CNV and company warnings are serious.
   */
  grave: boolean
}

export function avisosDaPessoa(
  { fotoUrl, cnvNumero, cnvValidade, empresaId }: Funcionario,
  modelo: ModeloDeCracha | undefined,
  dia: Dia,
): AvisoDaPessoa[] {
  // With no model the CNV rules are switched off, and the photo and company rules still apply.
  const guarda = !!modelo?.paraVigilante
  // Each rule is tested on its own, so one person can get several warnings, in this order. Missing
  // and expired validity exclude each other. Dates are compared as text, which works because ISO
  // dates sort in calendar order.
  const regras: [falta: boolean, texto: string, grave: boolean][] = [
    [!fotoUrl, 'sem foto', false],
    [guarda && !cnvNumero?.trim(), 'sem número da CNV', true],
    [guarda && !cnvValidade, 'sem validade da CNV', true],
    // O QR diria inválido logo no primeiro dia.
    [guarda && !!cnvValidade && cnvValidade < dia, 'CNV vencida', true],
    [!empresaId?.trim(), 'sem empresa na ficha', true],
  ]
  return regras.flatMap(([falta, texto, grave]) => (falta ? [{ texto, grave }] : []))
}
