/*
 * Answers, for one person and any day asked, which instrument applies, which clauses are in force
 * and which union goes to eSocial. The parts that don't depend on the day are gathered once; the
 * rules, the matching and the clauses are then worked out on demand and remembered by day. The
 * clauses and the eSocial answer both start from the remembered matching, so they can't disagree
 * about it.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import type { Biblioteca } from './biblioteca'
import { chaveLigada, type RegrasImpostas, regrasNaData } from './chaves'
import { type ClausulasEmVigor, clausulasEfetivas } from './clausulasEfetivas'
import { enquadrarPessoa, pedidoDaPessoa, type SindicatoNoEsocial, sindicatoNoEsocial } from './enquadrarPessoa'
import { excecaoNaData } from './excecoes'
import type { ReguaSindical } from './registro'
import type { ConfigDaRegua, EnquadramentoNaData, PedidoDeEnquadramento, PessoaDaRegua, PostoDaRegua } from './tipos'

/** Tudo o que a régua lê de alguém numa data: quem tem o mesmo caso tem a mesma resposta. */
export function casoNaRegua(pessoa: PessoaDaRegua, postoId: string | null | undefined, dia: Dia): string {
  const excecao = excecaoNaData(pessoa.enquadramentoSindical, dia)
  // The line breaks keep neighbouring values apart: without them, "a" with "bc" and "ab" with "c"
  // would give the same text. Whatever new field the matching comes to read has to enter here too,
  // or different cases would share one answer.
  return `${pessoa.empresaId}\n${pessoa.cargo}\n${postoId}\n${excecao && JSON.stringify(excecao)}`
}

function pedidoPorData(
  config: ConfigDaRegua,
  regua: ReguaSindical,
  pessoa: PessoaDaRegua,
  posto: PostoDaRegua | null,
  regras: (dia: Dia) => ReturnType<typeof regrasNaData>,
): (dia: Dia) => PedidoDeEnquadramento {
  const fixo = { ...pedidoDaPessoa(regua, pessoa, posto), funcoes: config.cargos, enquadramentoDeHoje: config }
  // The switches are read for the day asked, so a rule turned on later doesn't reach the earlier
  // days.
  return data => {
    const { valeCategoriaPorEmpresa, valeVariosAcordos, valeAbrangencia } = regras(data)
    return { ...fixo, data, valeCategoriaPorEmpresa, valeVariosAcordos, valeAbrangencia }
  }
}

export interface PessoaNaReguaSindical extends RegrasImpostas {
  config: ConfigDaRegua
  regua: ReguaSindical | null | undefined
  pessoa: PessoaDaRegua
  posto: PostoDaRegua | null
  convencoes?: Biblioteca
}

export interface ReguaDaPessoa {
  enquadramento: (dia: Dia) => EnquadramentoNaData
  clausulas: (dia: Dia) => ClausulasEmVigor | null
  noEsocial: (dia: Dia) => SindicatoNoEsocial
}

/** Nula se a chave não contou no mês, ou sem o cadastro: quem chama volta à conta de antes. */
export function reguaDaPessoa(pedido: PessoaNaReguaSindical, competencia: Mes): ReguaDaPessoa | null {
  const { config, regua, pessoa, posto, convencoes } = pedido
  // Tested once, for `competencia`: days of another month would be answered under this month's
  // switch, so ask for an object per month.
  if (!regua || !chaveLigada(config, competencia)) return null
  const [lembrarRegras, lembrarEnquadramento, lembrarClausulas] = [
    criarMemoria<ReturnType<typeof regrasNaData>>(),
    criarMemoria<EnquadramentoNaData>(),
    criarMemoria<ClausulasEmVigor | null>(),
  ]
  // The whole request goes along because it may carry imposed rules, which come from
  // `RegrasImpostas`.
  const regras = (dia: Dia) => lembrarRegras(dia, () => regrasNaData(config, dia, pedido))
  const pedidoEm = pedidoPorData(config, regua, pessoa, posto, regras)
  const enquadramento = (dia: Dia) => lembrarEnquadramento(dia, () => enquadrarPessoa(pedidoEm(dia)))
  return {
    enquadramento,
    clausulas: dia => lembrarClausulas(dia, () => clausulasEfetivas(enquadramento(dia), regras(dia).soma, convencoes)),
    // Not remembered itself, but the matching it relies on is.
    noEsocial: dia => sindicatoNoEsocial(pedidoEm(dia), enquadramento(dia)),
  }
}

/**
 * The month comes from the date, 2026-03-15 giving 2026-03. Each call starts with empty memories,
 * so for several days of one person it is cheaper to keep the result of `reguaDaPessoa`.
 */
export const clausulasDaPessoaNaData = (pedido: PessoaNaReguaSindical & { data: Dia }): ClausulasEmVigor | null =>
  reguaDaPessoa(pedido, pedido.data.slice(0, 7))?.clausulas(pedido.data) ?? null
