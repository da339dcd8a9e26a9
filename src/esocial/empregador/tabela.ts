/*
 * Shared pieces for building a table event's XML: which operation it is, whether its validity
 * months make sense, and the elements that hold them. The checks report to the coletor instead of
 * throwing, so one pass can gather several problems and the caller still gets a usable value.
 * elementoDaOperacao joins the identification, the data and the new validity according to the
 * operation.
 */
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { ehMes } from '@/data/calendario/dias'
import type { ContextoDaMontagem } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { type ElementoXml, elementoXml, type FilhosXml } from '../montagem/xml'
import type { OperacaoDeTabela } from '../tipos'

export interface Validade {
  iniValid?: string | null
  fimValid?: string | null
}

export interface EntradaDeTabela extends Validade {
  empresaId: string
  /** Numa alteração que muda a própria validade. */
  novaValidade?: Validade | null
}

const OPERACOES: readonly unknown[] = ['inclusao', 'alteracao', 'exclusao']

export function operacaoDaTabela(
  contexto: ContextoDaMontagem | null | undefined,
  coletor: ColetorDePendencias,
): OperacaoDeTabela {
  const operacao = contexto?.operacaoDeTabela
  if (operacao && OPERACOES.includes(operacao)) return operacao
  coletor.impede(
    'tabela.operacao',
    'O servidor não disse se a linha da tabela é inclusão, alteração ou exclusão.',
    localDaCorrecao.central(),
  )
  // Reached only after the impediment is recorded; it keeps the return type whole and is no real
  // choice of operation.
  return 'inclusao'
}

/** "o estabelecimento" vira "do estabelecimento". */
function complemento(rotulo: string): string {
  // A label without an article falls to the other branch: "lotação" becomes "de lotação".
  const [, artigo, resto] = /^([oa]s?)\s+(.*)$/is.exec(rotulo) ?? []
  return artigo ? `d${artigo.toLowerCase()} ${resto}` : `de ${rotulo}`
}

export function conferirValidade(
  coletor: ColetorDePendencias,
  entrada: Validade | null | undefined,
  rotulo: string,
  prefixo = 'tabela.validade',
): void {
  const impede = (ponta: string, frase: string) =>
    coletor.impede(`${prefixo}.${ponta}`, frase, localDaCorrecao.central('tabelas'))
  const { iniValid, fimValid } = entrada ?? {}
  const deQue = complemento(rotulo)
  // At most one complaint per call, and the start comes first. Comparing as text works because
  // both ends are AAAA-MM by then: '2025-01' < '2025-03'. An empty end passes as open.
  if (!ehMes(iniValid)) impede('inicio', `Falta o mês de início da validade ${deQue} (formato AAAA-MM).`)
  else if (fimValid && !ehMes(fimValid)) impede('fim', `O mês de fim da validade ${deQue} não está no formato AAAA-MM.`)
  else if (fimValid && fimValid < iniValid) impede('fim', `O fim da validade ${deQue} vem antes do início.`)
}

/**
 * The caller's children go before the validity months, and an empty fimValid is handed on as null.
 */
export const grupoDeIdentificacao = (
  nome: string,
  { iniValid, fimValid }: Validade,
  filhos: FilhosXml = [],
): ElementoXml =>
  elementoXml(nome, [...filhos, elementoXml('iniValid', iniValid), elementoXml('fimValid', fimValid || null)])

export function elementoDaOperacao(
  operacao: OperacaoDeTabela,
  identificacao: ElementoXml,
  dados: ElementoXml | null,
  { novaValidade }: Pick<EntradaDeTabela, 'novaValidade'>,
): ElementoXml {
  // An exclusion carries the identification alone; novaValidade goes in just for an alteration
  // that gives a new start.
  return elementoXml(operacao, [
    identificacao,
    operacao === 'exclusao' ? null : dados,
    operacao === 'alteracao' && novaValidade?.iniValid ? grupoDeIdentificacao('novaValidade', novaValidade) : null,
  ])
}
