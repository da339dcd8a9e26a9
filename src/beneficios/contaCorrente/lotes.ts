/*
 * Names the stored records of a monthly assessment and checks, on reading, that they belong
 * together and add up. A header carries the totals and the number of lots, the lots carry the
 * people, and each person also has an extract of their own. The version id, made of header id,
 * version and recording, ties lots to the header that counts. Reading a whole assessment goes
 * through conferirLotes, which refuses it with a motive at the first defect; reading single
 * extracts goes through extratosConferidos, which swaps stale ones for what the lots say.
 */
import type { Mes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiro } from '@/data/texto/numeros'
import { totalDosPostos } from './somas'
import { rotuloDaCompetencia, valorComSinal } from './textos'
import type {
  ApuracaoBeneficio,
  ApuracaoComPessoas,
  ContaApurada,
  ExtratoDaApuracao,
  LoteDaApuracao,
  PessoaApurada,
  Retrato,
  TotaisDaApuracao,
} from './tipos'

export const idDaApuracao = (mes: Mes, empresaId: string): string => `${mes}_${empresaId}`

export const idDoExtrato = (mes: Mes, empresaId: string, funcionarioId: string): string =>
  `${idDaApuracao(mes, empresaId)}_${funcionarioId}`

/**
 * The recording is part of the id, so two recordings of the same version number never mix their
 * lots.
 */
export const idDaVersao = ({ id, versao, gravacao }: Pick<ApuracaoBeneficio, 'id' | 'versao' | 'gravacao'>): string =>
  `${id}_v${versao}_${gravacao}`

/**
 * Accounts marked soSaldo count in the balance but not in the month's own sums. One account with
 * 100 bought and balance 20, plus a soSaldo account with balance 50, give 100 bought and balance
 * 70.
 */
export function totaisDasPessoas(pessoas: readonly PessoaApurada[]): TotaisDaApuracao {
  const contas = pessoas.flatMap(pessoa => Object.values(pessoa.contas))
  const doMes = contas.filter(({ soSaldo }) => !soSaldo)
  const somar = (campo: keyof ContaApurada, de = doMes) => de.reduce((soma, conta) => soma + inteiro(conta[campo]), 0)
  return {
    pessoas: pessoas.length,
    previstoCentavos: somar('previstoCentavos'),
    realizadoCentavos: somar('realizadoCentavos'),
    diferencaCentavos: somar('diferencaCentavos'),
    descontoDiferencaCentavos: somar('descontoDiferencaCentavos'),
    saldoCentavos: somar('saldoCentavos', contas),
    semPonto: pessoas.filter(pessoa => Object.values(pessoa.contas).some(({ semPonto }) => semPonto)).length,
  }
}

/**
 * Returns the first broken rule of one account, or null. Bought 100, realised 80, brought forward
 * 30 and settled 5 need a difference of −20 and a balance of 30 − 20 − 5 = 5, and the balances by
 * post must also add up to 5.
 */
function defeitoDaConta(nome: string, chave: string, conta: ContaApurada): string | null {
  const { previstoCentavos: comprado, realizadoCentavos: realizado, diferencaCentavos: diferenca } = conta
  const { saldoCentavos: saldo, saldoAnteriorCentavos: trazido, acertosCentavos: acertos } = conta
  const descontos = [conta.saldoDescontoCentavos, conta.descontoDiferencaCentavos ?? 0]
  // This comes before the sums because a number held as text would turn the additions below into
  // concatenation.
  if (![comprado, realizado, diferenca, saldo, trazido, acertos, ...descontos].every(Number.isInteger))
    return `a conta ${chave} de ${nome} tem número quebrado ou em texto`
  // An account without clock-ins is exempt from this rule, but its balance must still close.
  if (!conta.semPonto && diferenca !== realizado - comprado)
    return `a diferença de ${nome} (${chave}) não é realizado − comprado`
  if (saldo !== trazido + diferenca - acertos)
    return `o saldo de ${nome} (${chave}) não fecha com o anterior, a diferença e os acertos`
  return totalDosPostos(conta.saldoPorPosto) === saldo
    ? null
    : `o saldo por posto de ${nome} (${chave}) não soma o saldo`
}

const TOTAIS_CONFERIDOS = [
  ['comprado', 'previstoCentavos', formatarCentavos],
  ['realizado', 'realizadoCentavos', formatarCentavos],
  ['desconto pendente', 'descontoDiferencaCentavos', formatarCentavos],
  ['saldo', 'saldoCentavos', valorComSinal],
  ['sem ponto', 'semPonto', String],
] as const

function defeitoDasPessoas({ pessoas, pessoasNosLotes, totais }: Retrato): string | null {
  const todas = Object.entries(pessoas)
  // Lots are merged by person id, so someone present in two lots counts once and shows up here as
  // a mismatch.
  if (todas.length !== pessoasNosLotes)
    return `os lotes têm ${todas.length} pessoa(s) e o cabeçalho diz ${pessoasNosLotes}`
  for (const [id, { nome, contas }] of todas)
    for (const [chave, conta] of Object.entries(contas)) {
      const defeito = defeitoDaConta(nome || id, chave, conta)
      if (defeito) return defeito
    }
  const somas = totaisDasPessoas(Object.values(pessoas))
  const partes = TOTAIS_CONFERIDOS.flatMap(([rotulo, campo, emTexto]) => {
    const total = inteiro(totais?.[campo])
    return somas[campo] === total ? [] : `${rotulo} ${emTexto(somas[campo])} × ${emTexto(total)}`
  })
  return partes.length ? `a soma das pessoas não bate com os totais do cabeçalho (${partes.join('; ')})` : null
}

/** Junta o cabeçalho aos lotes da sua gravação, e o recusa se falta algum ou se as contas não fecham. */
export function conferirLotes(
  cabecalho: ApuracaoBeneficio,
  todos: readonly LoteDaApuracao[],
): { apuracao: Retrato; motivo: null } | { apuracao: null; motivo: string } {
  const versao = idDaVersao(cabecalho)
  const quantos = cabecalho.lotes
  // Lots of other recordings are ignored, and so is an index beyond the count in the header.
  const lotes = todos.filter(({ versaoId, indice }) => versaoId === versao && indice < quantos)
  // Looks for the first missing index and gives −1 when all are there. With lots 0 and 2 out of 3
  // it gives 1, which the message shows as lot 2 of 3.
  const falta = Array.from({ length: quantos }).findIndex((_, i) => !lotes.some(({ indice }) => indice === i))
  const apuracao = { ...cabecalho, pessoas: Object.assign({}, ...lotes.map(({ pessoas }) => pessoas)) }
  const defeito =
    falta < 0 ? defeitoDasPessoas(apuracao) : `falta o lote ${falta + 1} de ${quantos} (gravação interrompida?)`
  if (!defeito) return { apuracao, motivo: null }
  const mes = rotuloDaCompetencia(cabecalho.competencia)
  return { apuracao: null, motivo: `a apuração de ${mes} não confere: ${defeito} — refaça a apuração` }
}

/**
 * Os extratos se gravam antes do cabeçalho: o de uma gravação que não chegou ao fim dá lugar ao que dizem os lotes da
 * que vale. `emFalta` são as versões cujos lotes é preciso ler para isso.
 */
export function extratosConferidos(
  extratos: readonly ExtratoDaApuracao[],
  cabecalhos: readonly ApuracaoBeneficio[],
  lotes: readonly LoteDaApuracao[] = [],
) {
  // A version is listed whenever an extract is out of step with its header, even if its lots were
  // passed in. A first call without lots thus tells which ones to read for the second.
  const emFalta: string[] = []
  const data = extratos.flatMap((extrato): ExtratoDaApuracao | [] => {
    const { id, funcionarioId, apuracaoId, competencia, empresaId } = extrato
    const cabecalho = cabecalhos.find(({ id }) => id === apuracaoId)
    if (!cabecalho) return []
    const { versao, gravacao } = cabecalho
    // Both must match: the same version number can come from a different recording.
    if (extrato.versao === versao && extrato.gravacao === gravacao) return extrato
    const queVale = idDaVersao(cabecalho)
    emFalta.push(queVale)
    // Someone who is not in the lots that count has no place in the assessment, so their extract
    // is dropped and counted in descartados.
    const lote = lotes.find(({ versaoId, pessoas }) => versaoId === queVale && funcionarioId in pessoas)
    return lote
      ? { id, funcionarioId, apuracaoId, competencia, empresaId, versao, gravacao, ...lote.pessoas[funcionarioId]! }
      : []
  })
  return { data, emFalta, descartados: extratos.length - data.length }
}

/**
 * Gives one single-person assessment per extract; those of the same month and company are not
 * merged.
 */
export const apuracoesDosExtratos = (extratos: readonly ExtratoDaApuracao[]): ApuracaoComPessoas[] =>
  extratos.map(({ apuracaoId: id, competencia, empresaId, versao, funcionarioId, nome, contas }) => ({
    id,
    competencia,
    empresaId,
    versao,
    pessoas: { [funcionarioId]: { nome, contas } },
  }))
