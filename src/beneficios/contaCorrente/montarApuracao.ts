/*
 * Turns a month's assessment into the records to be stored: header, lots of people and one extract
 * per person. The balances come first, from the month's accounts, the previous assessment and the
 * settlements made through orders; lots, extracts and totals are all derived from that one list.
 * The reason not to save is worked out last, from the finished header, and goes back beside the
 * records so they can still be shown.
 */
import type { Mes } from '@/data/calendario/dias'
import { fatiar } from '@/data/empresa/fatiar'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { acertosDoPeriodo } from './acertosDosPedidos'
import type { CompetenciaApurada } from './apuracaoDaCompetencia'
import { assinaturasDaApuracao } from './cadeia'
import { partesDaChave } from './chaveDaConta'
import { idDaApuracao, idDaVersao, idDoExtrato, totaisDasPessoas } from './lotes'
import { negarPorPosto, somarPorPosto } from './somas'
import { rotuloDaCompetencia } from './textos'
import type {
  ApuracaoBeneficio,
  ContaApurada,
  ContaDoMes,
  ExplicacoesDoMes,
  ExtratoDaApuracao,
  LoteDaApuracao,
  PessoaApurada,
  Retrato,
  TotaisDaApuracao,
} from './tipos'

const PESSOAS_POR_LOTE = 250
/** Numa empresa de poucas pessoas, uma só que dobre já multiplica o mês. */
const FOLGA_DO_REALIZADO = 1_000_00

/**
 * The limit is three times the bought amount plus the slack, and reaching it exactly still passes.
 * With R$ 10.000,00 bought, up to R$ 31.000,00 goes through; with nothing bought, up to R$
 * 1.000,00.
 */
export function avisoDeRealizadoExagerado({
  previstoCentavos: comprado,
  realizadoCentavos: realizado,
}: Pick<TotaisDaApuracao, 'previstoCentavos' | 'realizadoCentavos'>): string | null {
  if (realizado <= 3 * comprado + FOLGA_DO_REALIZADO) return null
  return `o realizado do mês (${formatarCentavos(realizado)}) passa de 3× o comprado (${formatarCentavos(comprado)}) + ${formatarCentavos(FOLGA_DO_REALIZADO)} — nem dobrando todos os plantões de todo mundo isso acontece. Confira o ponto (batida duplicada, turno de dias) e o pedido do mês antes de gravar.`
}

type DoCabecalho = 'competencia' | 'empresaId' | 'empresaNome' | 'versao' | 'gravacao' | 'motivo'

interface ApuracaoAGravar extends Pick<ApuracaoBeneficio, DoCabecalho | 'apuradoPorNome' | 'apuradoEm'> {
  apurada: CompetenciaApurada
  /** A apuração anterior da empresa, de que vêm os saldos. */
  cadeia: Retrato | null
  pedidos: readonly PedidoBeneficio[]
}

type PessoaComSaldo = PessoaApurada & ExplicacoesDoMes & { funcionarioId: string }

/**
 * Stands in for the month when an account exists only through an old balance or a settlement. Its
 * soSaldo mark keeps it out of the month's sums in totaisDasPessoas.
 */
const SEM_COMPRA: ContaDoMes & Pick<ContaApurada, 'soSaldo'> = {
  previstoCentavos: 0,
  diasPrevistos: 0,
  valorDiaCentavos: 0,
  realizadoCentavos: 0,
  diasRealizados: 0,
  diferencaCentavos: 0,
  realizadoPorPosto: {},
  diferencaPorPosto: {},
  soSaldo: true,
}

const SALDO_DO_CONTRATO_ANTERIOR = 'A pessoa foi readmitida: o saldo do contrato que acabou não passa a este.'

/**
 * Carries each person's balances forward. Someone enters by being in this month, in the previous
 * assessment or in a settlement, so a person who has left keeps an open balance until it is
 * cleared.
 */
function pessoasComSaldo({ apurada, cadeia, pedidos, empresaId, competencia }: ApuracaoAGravar): PessoaComSaldo[] {
  const acertos = acertosDoPeriodo(pedidos, empresaId, cadeia?.competencia ?? null, competencia).porPessoa
  const doMes = new Map(apurada.pessoas.map(pessoa => [pessoa.funcionarioId, pessoa]))
  const ids = new Set([...doMes.keys(), ...Object.keys(cadeia?.pessoas ?? {}), ...acertos.keys()])
  const pessoas = [...ids].flatMap((funcionarioId): PessoaComSaldo | [] => {
    const [agora, guardada, acertado] = [
      doMes.get(funcionarioId),
      cadeia?.pessoas[funcionarioId],
      acertos.get(funcionarioId),
    ]
    // With no previous assessment there is nothing to cut off. Otherwise the old balances carry
    // over only under the same contract; guardada itself is still used further down for the name
    // and the notice.
    const continua = !cadeia || apurada.mesmoContrato(funcionarioId, cadeia.competencia)
    const antes = continua ? guardada : undefined
    const contas: PessoaApurada['contas'] = {}
    // An account may exist on just one of the three sides, so the keys of all of them are joined.
    for (const chave of new Set([
      ...Object.keys({ ...agora?.contas, ...antes?.contas }),
      ...(acertado?.keys() ?? []),
    ])) {
      const mes = agora?.contas[chave] ?? SEM_COMPRA
      const trazida = antes?.contas[chave]
      const acerto = acertado?.get(chave)
      const saldoAnteriorCentavos = trazida?.saldoCentavos ?? 0
      const acertosCentavos = acerto?.centavos ?? 0
      // Brought forward 500, a month difference of −200 and 100 settled leave 200. The split by
      // post takes the same three terms, since defeitoDaConta demands that it add up to the
      // balance.
      const conta: ContaApurada = {
        ...mes,
        saldoAnteriorCentavos,
        acertosCentavos,
        saldoCentavos: saldoAnteriorCentavos + mes.diferencaCentavos - acertosCentavos,
        saldoPorPosto: somarPorPosto(trazida?.saldoPorPosto, mes.diferencaPorPosto, negarPorPosto(acerto?.porPosto)),
        saldoDescontoCentavos:
          (trazida?.saldoDescontoCentavos ?? 0) + (mes.descontoDiferencaCentavos ?? 0) - (acerto?.desconto ?? 0),
      }
      // A zero balance can hide posts that offset each other, such as +500 in one and −500 in
      // another, so the split is looked at and not just the total.
      const sobraEntrePostos = Object.keys(conta.saldoPorPosto).length > 0
      // An account of the month stays even with everything at zero; one that is only balance goes
      // once nothing is left in it.
      if (!conta.soSaldo || sobraEntrePostos || conta.saldoDescontoCentavos) contas[chave] = conta
    }
    // Without a name from the previous assessment, the id takes its place.
    const semOMes = { funcionarioId, nome: guardada?.nome ?? funcionarioId, porQue: {}, foraDaConta: [], avisos: [] }
    const avisos = guardada && !continua ? [SALDO_DO_CONTRATO_ANTERIOR] : []
    const noMes = agora ?? semOMes
    // Whoever is left with no account drops out altogether, notices included.
    return Object.keys(contas).length ? { ...noMes, contas, avisos: [...noMes.avisos, ...avisos] } : []
  })
  return pessoas.sort((a, b) => compararTexto(a.nome, b.nome))
}

/**
 * Adds up bought and realised by post and benefit. Accounts hold no bought amount by post, so it
 * is worked back as realised minus difference: 300 realised with a difference of −100 means 400
 * bought.
 */
function totaisPorPosto(pessoas: readonly PessoaApurada[]): ApuracaoBeneficio['porPosto'] {
  const postos: ApuracaoBeneficio['porPosto'] = {}
  for (const [chave, conta] of pessoas.flatMap(({ contas }) => Object.entries(contas))) {
    const { beneficio } = partesDaChave(chave)
    const comprado = somarPorPosto(conta.realizadoPorPosto, negarPorPosto(conta.diferencaPorPosto))
    // The keys of both sides are needed, or a post where something was bought and nothing realised
    // would be missing.
    for (const postoId of Object.keys({ ...comprado, ...conta.realizadoPorPosto })) {
      postos[postoId] ??= {}
      // Several account keys can share a benefit, so each one adds to what is already there.
      const antes = postos[postoId][beneficio]
      postos[postoId][beneficio] = {
        previstoCentavos: (antes?.previstoCentavos ?? 0) + (comprado[postoId] ?? 0),
        realizadoCentavos: (antes?.realizadoCentavos ?? 0) + (conta.realizadoPorPosto[postoId] ?? 0),
      }
    }
  }
  return postos
}

/**
 * Gives the first reason that applies, or null when the assessment may be saved. Unread order
 * lines come first because the totals judged afterwards would lack them.
 */
function porQueNaoGravar(mes: Mes, { previsto }: CompetenciaApurada, cabecalho: ApuracaoBeneficio): string | null {
  if (previsto.semLinhas.length)
    return `Não li as linhas de ${previsto.semLinhas.map(({ id }) => id).join(', ')} — a apuração sairia sem o que foi comprado ali.`
  // A que já existe se refaz mesmo vazia: é o único jeito de a pôr em dia depois de cancelado o último pedido.
  if (!cabecalho.totais.pessoas && !previsto.pedidos.length && cabecalho.versao === 1)
    return `Nenhum pedido aprovado em ${rotuloDaCompetencia(mes)} nesta empresa — não há o que apurar.`
  return avisoDeRealizadoExagerado(cabecalho.totais)
}

/** Os registros de uma apuração. Com `recusa` eles servem para mostrar, e não para gravar. */
export function montarApuracaoParaGravar(entrada: ApuracaoAGravar) {
  // Whatever is not taken out by name here is spread into the header, so a new field in the input
  // gets stored unless it is added to this list.
  const { apurada, cadeia, pedidos, ...identificacao } = entrada
  const { competencia, empresaId, versao, gravacao } = identificacao
  const pessoas = pessoasComSaldo(entrada)
  const id = idDaApuracao(competencia, empresaId)
  const versaoId = idDaVersao({ id, versao, gravacao })
  const anterior = cadeia && { id: cadeia.id, competencia: cadeia.competencia, versao: cadeia.versao }
  // 600 people make lots 0, 1 and 2, with 250, 250 and 100. The lots keep just name and accounts;
  // the explanations of the month go only into the extracts.
  const lotes = fatiar(pessoas, PESSOAS_POR_LOTE).map(
    (delas, indice): LoteDaApuracao => ({
      id: `${versaoId}_${indice}`,
      versaoId,
      empresaId,
      indice,
      pessoasIds: delas.map(({ funcionarioId }) => funcionarioId),
      pessoas: Object.fromEntries(delas.map(({ funcionarioId, nome, contas }) => [funcionarioId, { nome, contas }])),
    }),
  )
  // The version and recording are copied from the same input as the header's, which is what
  // extratosConferidos later compares.
  const extratos = pessoas.map((pessoa): ExtratoDaApuracao & ExplicacoesDoMes => ({
    ...pessoa,
    apuracaoId: id,
    competencia,
    empresaId,
    versao,
    gravacao,
    id: idDoExtrato(competencia, empresaId, pessoa.funcionarioId),
  }))
  const cabecalho: ApuracaoBeneficio = {
    id,
    ...identificacao,
    anterior,
    baseLida: apurada.baseLida,
    pedidos: Object.fromEntries(apurada.previsto.pedidos.map(pedido => [pedido.id, pedido.linhasVersao])),
    acertosConsiderados: assinaturasDaApuracao({ competencia, empresaId, anterior }, pedidos),
    totais: totaisDasPessoas(pessoas),
    porPosto: totaisPorPosto(pessoas),
    lotes: lotes.length,
    pessoasNosLotes: pessoas.length,
  }
  return { cabecalho, lotes, extratos, recusa: porQueNaoGravar(competencia, apurada, cabecalho) }
}

export type ApuracaoMontada = ReturnType<typeof montarApuracaoParaGravar>
