import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { normalizarTexto, pluralizar } from '@/data/texto/basico'
import { resolverEntidades } from '@/data/texto/entidades'
import type { ExtratoImportado } from '../tipos'
import type { Extrato, LoteDaConciliacao, SessaoDeConciliacao, TransacaoDoExtrato } from './tipos'

/** Nenhum banco escreve mais do que umas centenas: o resto de um texto sem fim não se lê nem se guarda. */
const MAIOR_TEXTO = 1_000

/** O primeiro valor de cada elemento. Na versão 1 do formato eles não se fecham: o valor vai até o "<" seguinte. */
function elementos(texto: string): Record<string, string | undefined> {
  const lidos: Record<string, string> = {}
  for (const [, nome, literal, valor] of texto.matchAll(/<(\w+)>\s*(?:<!\[CDATA\[(.{0,999}?)\]\]>|([^<]*))/gs))
    lidos[nome!.toUpperCase()] ||= (literal ?? resolverEntidades(valor!)).trim().slice(0, MAIOR_TEXTO)
  return lidos
}

/** O dia é o que o banco escreveu: com o fuso, um lançamento da meia-noite cairia na véspera. */
function lerDia(texto = ''): Dia | null {
  const dia = texto.replace(/^(\d{4})(\d\d)(\d\d).*/s, '$1-$2-$3')
  return ehDiaIso(dia) ? dia : null
}

/** O último ponto ou vírgula é o dos centavos. */
function lerCentavos(texto = ''): number | null {
  const [, sinal, corpo = ''] = /^([+-]?)([\d.,]+)$/.exec(texto.replace(/\s/g, '')) ?? []
  if (!/\d/.test(corpo)) return null
  const partes = corpo.split(/[.,]/)
  const fracao = (partes.length > 1 ? partes.pop()! : '').padEnd(3, '0')
  const centavos = Number(partes.join('') + fracao.slice(0, 2)) + Number(fracao[2]! >= '5')
  if (!Number.isSafeInteger(centavos)) return null
  return sinal === '-' ? 0 - centavos : centavos
}

const SALDO =
  /^(s ?a ?l ?d ?o|sdo)( (anterior|ant|do|dia|final|inicial|atual|total|parcial|disponivel|disponive|bloqueado|bloq|em|de|da|conta|corrente|cta|c|cc|apl|aplic|aut|automaticas?))*$/

/** "SALDO DO DIA" informa; "SALDO DE SALARIO" é dinheiro que saiu. */
export const linhaDeSaldo = (memo: string | null | undefined): boolean =>
  /^\W*s ?[ad]/i.test(memo ?? '') &&
  SALDO.test(
    normalizarTexto(memo)
      .replace(/[^a-z]+/g, ' ')
      .trim(),
  )

export const avisoDasLinhasDeSaldo = (quantas: number, primeira: string): string =>
  `${quantas} linha(s) de saldo ou aviso do banco (como "${primeira}") ficaram de fora — não são movimentos da conta.`

export const naOrdemDoExtrato = (a: TransacaoDoExtrato, b: TransacaoDoExtrato): number => {
  const [primeira, segunda] = a.data === b.data ? [a.fitid, b.fitid] : [a.data, b.data]
  return Number(primeira > segunda) - Number(primeira < segunda)
}

function blocosDeTransacao(texto: string): string[] {
  const fechados = texto.split(/<\/STMTTRN>/i).slice(0, -1)
  return fechados.flatMap(trecho =>
    trecho
      .split(/<STMTTRN>/i)
      .slice(1)
      .slice(-1),
  )
}

function numerarRepetidos(): (fitid: string) => string {
  const ultimos = new Map<string, number>()
  return fitid => {
    let [n, livre] = [ultimos.get(fitid) ?? 1, fitid]
    while (ultimos.has(livre)) livre = `${fitid}#${++n}`
    ultimos.set(livre, 1).set(fitid, n)
    return livre
  }
}

// Com o dia e o valor ao lado, ainda tem de caber na linha da conciliação.
const MAIOR_FITID = 120

/** Há bancos que põem o movimento em MEMO e quem pagou em NAME. */
function descricaoDoMovimento(memo: string, nome: string): string {
  const um = normalizarTexto(memo)
  const outro = normalizarTexto(nome)
  if (um.includes(outro)) return memo
  return outro.includes(um) ? nome : `${memo} · ${nome}`
}

function lerTransacoes(texto: string): Pick<Extrato, 'transacoes' | 'avisos'> {
  const [transacoes, saldos]: [TransacaoDoExtrato[], string[]] = [[], []]
  const semRepetir = numerarRepetidos()
  let [ilegiveis, semFitid] = [0, 0]
  const blocos = blocosDeTransacao(texto)
  const semFim = texto.split(/<STMTTRN>/i).length - 1 - blocos.length
  for (const bloco of blocos) {
    const { DTPOSTED, TRNAMT, MEMO = '', NAME = '', FITID, TRNTYPE = '', CHECKNUM } = elementos(bloco)
    const data = lerDia(DTPOSTED)
    const valorCentavos = lerCentavos(TRNAMT)
    // Há bancos que deixam sem valor a linha do saldo.
    if (linhaDeSaldo(MEMO || NAME)) saldos.push(MEMO || NAME)
    else if (!data || valorCentavos === null) ilegiveis++
    else {
      if (!FITID) semFitid++
      const fitid = semRepetir(
        FITID?.slice(0, MAIOR_FITID) || `sem-fitid:${data}:${valorCentavos}:${MEMO.slice(0, 40)}`,
      )
      const memo = descricaoDoMovimento(MEMO, NAME).slice(0, MAIOR_TEXTO)
      const tipo = TRNTYPE.toUpperCase()
      transacoes.push({ fitid, data, valorCentavos, memo, tipo, ...(CHECKNUM && { documento: CHECKNUM }) })
    }
  }
  const avisos = [
    saldos.length && avisoDasLinhasDeSaldo(saldos.length, saldos[0]!),
    ilegiveis && `${ilegiveis} transação(ões) vieram sem data ou valor legíveis e ficaram de fora.`,
    semFitid &&
      `${semFitid} transação(ões) vieram sem o identificador do banco — a proteção contra importação repetida usa o conteúdo delas.`,
    semFim > 0 &&
      `${pluralizar(semFim, 'transação não chegou ao fim e ficou', 'transações não chegaram ao fim e ficaram')} de fora: o arquivo parece cortado. Baixe o extrato de novo.`,
  ]
  return { transacoes: transacoes.sort(naOrdemDoExtrato), avisos: avisos.filter(aviso => typeof aviso === 'string') }
}

const primeiroValor = (texto: string, nome: string) => new RegExp(`<${nome}>([^<]*)`, 'i').exec(texto)?.[1]?.trim()

/** A poupança costuma ter o número da conta corrente. */
const contaDoExtrato = (extrato: string): string =>
  [primeiroValor(extrato, 'ACCTID'), /^savings$/i.test(primeiroValor(extrato, 'ACCTTYPE') ?? '') && 'poupança']
    .filter(Boolean)
    .join(' ')

function separarAsContas(texto: string) {
  const [inicio = '', ...extratos] = texto.split(/(?=<(?:CC)?STMTRS>)/i)
  return { inicio, porConta: agruparPor(extratos, contaDoExtrato) }
}

export const contasDoOfx = (texto: string): string[] => [...separarAsContas(texto).porConta.keys()]

function soDaConta(texto: string, conta: string): string {
  const { inicio, porConta } = separarAsContas(texto)
  return [inicio, ...(porConta.get(conta) ?? [])].join('')
}

/** Há bancos que escrevem como período o dia em que o arquivo foi baixado: aí vale o das linhas. */
function periodoDoExtrato(texto: string, linhas: readonly TransacaoDoExtrato[]): Pick<Extrato, 'de' | 'ate'> {
  const primeira = linhas[0]?.data ?? null
  const ultima = linhas.at(-1)?.data ?? null
  const [de, ate] = [
    lerDia(primeiroValor(texto, 'DTSTART')) ?? primeira,
    lerDia(primeiroValor(texto, 'DTEND')) ?? ultima,
  ]
  const cabem = !de || !ate || !primeira || !ultima || (de <= primeira && ultima <= ate)
  return cabem ? { de, ate } : { de: primeira, ate: ultima }
}

/** Nunca falha: o que não se lê vira aviso. Com `conta`, lê só o que é dela num arquivo de várias. */
export function lerOfx(conteudo: unknown, conta?: string): Extrato {
  const texto = conta === undefined ? String(conteudo ?? '') : soDaConta(String(conteudo ?? ''), conta)
  const { transacoes, avisos } = lerTransacoes(texto)
  const saldo = elementos(/<LEDGERBAL>(.*?)(<\/LEDGERBAL>|$)/is.exec(texto)?.[1] ?? '')
  const banco = primeiroValor(texto, 'BANKID') || primeiroValor(texto, 'ORG')
  const numero = primeiroValor(texto, 'ACCTID')
  return {
    transacoes,
    saldoCentavos: lerCentavos(saldo.BALAMT),
    saldoEm: lerDia(saldo.DTASOF),
    ...(banco && { banco }),
    ...(numero && { conta: numero }),
    ...periodoDoExtrato(texto, transacoes),
    avisos,
  }
}

export const soATransacao = (linha: TransacaoDoExtrato): TransacaoDoExtrato => ({
  fitid: linha.fitid,
  data: linha.data,
  valorCentavos: Math.round(linha.valorCentavos),
  memo: linha.memo ?? '',
  tipo: linha.tipo ?? '',
  ...(linha.documento && { documento: linha.documento }),
})

export const extratoDaSessao = (cabecalho: SessaoDeConciliacao, lotes: readonly LoteDaConciliacao[]): Extrato => ({
  transacoes: lotes.flatMap(({ linhas }) => linhas.map(soATransacao)).sort(naOrdemDoExtrato),
  saldoCentavos: cabecalho.saldoCentavos ?? null,
  saldoEm: cabecalho.saldoEm ?? null,
  ...(cabecalho.ofxBanco && { banco: cabecalho.ofxBanco }),
  ...(cabecalho.ofxConta && { conta: cabecalho.ofxConta }),
  de: cabecalho.de ?? null,
  ate: cabecalho.ate ?? null,
  avisos: [],
})

export const chaveDoArquivo = (arquivo: Pick<ExtratoImportado, 'hash' | 'nomeArquivo' | 'tamanhoBytes'>): string =>
  arquivo.hash || `sem-digital:${arquivo.nomeArquivo}:${arquivo.tamanhoBytes}`
