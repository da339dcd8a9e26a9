/*
 * Builds the statement of one person's account as dated movements with a running balance. There
 * are two ways to reach it: from the balance stored in the last apuração plus the orders after it,
 * or from the differences of the apurações plus all the orders. Both get the order side from
 * movimentosDeAcerto and end in montarExtrato, which sorts, accumulates and adds up the posts. The
 * employee discount is tracked beside the balance and is not mixed into it.
 */
import { ehMes, type Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiro } from '@/data/texto/numeros'
import { pedidoPaga, pedidoVivo } from '../pedidos/estados'
import type { AcertoNoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { acertosDe, mexeNaConta, parteQueConta } from './acertosDosPedidos'
import { chaveDaConta } from './chaveDaConta'
import { negarPorPosto, somarPorPosto } from './somas'
import { fraseDaDiferenca, rotuloDaCompetencia, valorComSinal } from './textos'
import type { ApuracaoComPessoas, ContaApurada, ExtratoDaConta, MovimentoDaConta, Retrato } from './tipos'

type Movimento = Omit<MovimentoDaConta, 'saldoDepois'>

interface ContaDaPessoa {
  funcionarioId: string
  chave: string
  excluirPedido?: string | null
}

interface ContaNosPedidos extends ContaDaPessoa {
  pedidos: readonly PedidoBeneficio[]
}

// Um pedido tem milhares de acertos, e cada uma das suas linhas procura o seu.
const indices = new WeakMap<PedidoBeneficio, Map<string, AcertoNoPedido>>()

function acertoDaPessoa(pedido: PedidoBeneficio, funcionarioId: string): AcertoNoPedido | undefined {
  // The index is built on first use and kept for as long as the order object lives. It is tied to
  // the object's identity, so changing the acertos of an order in place would leave old entries
  // here; a new object gets a new index.
  const indice = indices.get(pedido) ?? new Map(acertosDe(pedido).map(acerto => [acerto.funcionarioId, acerto]))
  indices.set(pedido, indice)
  return indice.get(funcionarioId)
}

function textoDoAcerto(pedido: PedidoBeneficio, acerto: AcertoNoPedido, parte: ReturnType<typeof parteQueConta>) {
  const { centavos, desconto, aParte } = parte
  const mes = rotuloDaCompetencia(pedido.competencia)
  const carregado = centavos
    ? `${formatarCentavos(Math.abs(centavos))} carregados a ${centavos > 0 ? 'mais' : 'menos'}`
    : 'o que entrou e o que saiu se anularam'
  // Parts that do not apply evaluate to 0, null or undefined and are removed by the filter, which
  // keeps a zero discount from being printed.
  return [
    `Acerto no pedido de ${mes} (${pedido.id}): ${carregado}`,
    desconto && ` (desconto de ${formatarCentavos(desconto)} na folha de ${mes})`,
    aParte &&
      ` (mais ${formatarCentavos(Math.abs(aParte))} abatidos de ${rotuloDaCompetencia(acerto.mesCorrente!.competencia)} ainda não apurado — ficam à parte até a apuração daquele mês)`,
    pedidoPaga(pedido)
      ? '.'
      : ' — pedido ainda não aprovado: o acerto fica reservado (se o pedido for cancelado, volta ao saldo).',
  ]
    .filter(Boolean)
    .join('')
}

function movimentosDeAcerto(
  busca: ContaNosPedidos & {
    empresaId?: string | null
    /**
     * Exclusive limit: orders of this month or earlier are skipped. Null takes them all.
     */
    depoisDe: Mes | null
    apurado: (mes: Mes, empresaId: string) => boolean
  },
) {
  const { funcionarioId, chave, pedidos, excluirPedido, empresaId, depoisDe, apurado } = busca
  const brutos: Movimento[] = []
  let desconto = 0
  for (const pedido of pedidos) {
    // Living orders count even before they pay, which reserves the amount and keeps another order
    // from settling it again. excluirPedido leaves out the order being worked on, so that it does
    // not offset itself.
    if (pedido.id === excluirPedido || !pedidoVivo(pedido) || chaveDaConta(pedido) !== chave) continue
    if ((empresaId != null && pedido.empresaId !== empresaId) || (depoisDe && pedido.competencia <= depoisDe)) continue
    const acerto = acertoDaPessoa(pedido, funcionarioId)
    // The apurado callback tells parteQueConta whether a month is closed for that order's company,
    // which decides what is held apart in aParte.
    const parte = acerto && parteQueConta(acerto, mes => apurado(mes, pedido.empresaId))
    if (!parte || !mexeNaConta(parte)) continue
    desconto += parte.desconto
    // The sign flips because an order settles the balance: with -4000 owed back, an order carrying
    // -4000 enters as +4000 and brings the account to 0. The split by post is negated in the same
    // way.
    brutos.push({
      competencia: pedido.competencia,
      tipo: 'acerto',
      origem: pedido.id,
      centavos: -parte.centavos,
      porPosto: somarPorPosto(negarPorPosto(parte.porPosto)),
      texto: textoDoAcerto(pedido, acerto!, parte),
      ...(!pedidoPaga(pedido) && { reservado: true }),
    })
  }
  return { brutos, desconto }
}

/**
 * Within one month the stored balance comes first, then the acertos, then the difference.
 */
const ORDEM_NO_MES = { retrato: 0, acerto: 1, diferenca: 2 }

function montarExtrato(
  { funcionarioId, chave }: ContaDaPessoa,
  brutos: readonly Movimento[],
  resto: Pick<ExtratoDaConta, 'saldoDescontoCentavos' | 'apuradoAte' | 'fonte'>,
): ExtratoDaConta {
  // The sort key joins month, rank and origin, for example '2024-03' + '1' + the order id, so the
  // origin breaks ties and the running balances do not depend on the input order.
  const ordem = ({ competencia, tipo, origem }: Movimento) => `${competencia}${ORDEM_NO_MES[tipo]}${origem}`
  let saldo = 0
  const movimentos = brutos
    .toSorted((a, b) => (ordem(a) < ordem(b) ? -1 : 1))
    .map(movimento => {
      saldo += movimento.centavos
      return { ...movimento, saldoDepois: saldo }
    })
  // Adds up the same movements as saldo, so the split by post and the balance describe the same
  // money.
  const saldoPorPosto = somarPorPosto(...brutos.map(({ porPosto }) => porPosto))
  return { funcionarioId, chave, movimentos, saldo, saldoPorPosto, ...resto }
}

const origemDe = ({ id, versao }: ApuracaoComPessoas) => `apuração ${id} v${versao}`

function movimentoDoRetrato(retrato: Retrato, conta: ContaApurada): Movimento {
  const { soSaldo, diferencaCentavos, saldoCentavos, saldoAnteriorCentavos: trazido, acertosCentavos: acertos } = conta
  const mes = rotuloDaCompetencia(retrato.competencia)
  // A soSaldo account had no order in the month, so there is no difference to word and only the
  // balance carried along is told.
  const inicio = soSaldo ? `${mes}: sem pedido no mês;` : fraseDaDiferenca(diferencaCentavos)
  // acertos is shown with its sign reversed, as in the movements, because what an order carried
  // reduces what is pending.
  const partes = trazido || acertos ? ` (trazido ${valorComSinal(trazido)}, acertos ${valorComSinal(-acertos)})` : ''
  return {
    competencia: retrato.competencia,
    tipo: 'retrato',
    origem: origemDe(retrato),
    centavos: inteiro(saldoCentavos),
    porPosto: conta.saldoPorPosto,
    texto: `${inicio} Saldo ao fim de ${mes}: ${valorComSinal(saldoCentavos)}${partes}.`,
  }
}

/** O que uma empresa sabe das suas contas: a última apuração que vale, e os pedidos que a conferem. */
export interface ContasDaEmpresa {
  empresaId: string
  retrato: Retrato | null
  pedidos: readonly PedidoBeneficio[]
}

/** O saldo da última apuração da empresa, e o que os pedidos dela já acertaram depois. */
function contaNaEmpresa(busca: ContaDaPessoa, { empresaId, retrato, pedidos }: ContasDaEmpresa) {
  // Without a retrato this limit is null, so all of the company's living orders enter and no month
  // counts as closed.
  const ate = retrato?.competencia ?? null
  const conta = retrato?.pessoas[busca.funcionarioId]?.contas[busca.chave]
  // The stored balance runs up to its own month, so each month until then counts as closed.
  const apurado = (mes: Mes) => !!ate && mes <= ate
  // Starting after ate matters: the retrato's balance already includes earlier acertos, and
  // reading those orders again would subtract them twice.
  const { brutos, desconto } = movimentosDeAcerto({ ...busca, pedidos, empresaId, depoisDe: ate, apurado })
  return {
    brutos: conta ? [movimentoDoRetrato(retrato!, conta), ...brutos] : brutos,
    saldoDescontoCentavos: inteiro(conta?.saldoDescontoCentavos) - desconto,
    apuradoAte: conta ? ate : null,
  }
}

/** O saldo da última apuração, menos o que os pedidos de depois dela já acertaram. */
export function extratoPeloRetrato({
  retrato,
  ...busca
}: ContaNosPedidos & { retrato: Retrato | null }): ExtratoDaConta {
  // No apuração gives an empty statement here, even if orders carry acertos. extratoDasEmpresas
  // differs, since it still counts the orders of a company without a retrato.
  if (!retrato) return montarExtrato(busca, [], { saldoDescontoCentavos: 0, apuradoAte: null, fonte: null })
  const { competencia, empresaId, versao, apuradoPorNome: porNome, apuradoEm: em } = retrato
  const { brutos, ...resto } = contaNaEmpresa(busca, { empresaId, retrato, pedidos: busca.pedidos })
  return montarExtrato(busca, brutos, { ...resto, fonte: { competencia, versao, porNome, em } })
}

/** O que ficou em todas as empresas por que a pessoa passou, somado: o que uma deve, ou carregou a mais, outra o acerta. */
export function extratoDasEmpresas(busca: ContaDaPessoa, empresas: readonly ContasDaEmpresa[]): ExtratoDaConta {
  // Each company is read against its own last apuração, whose month may differ from the others'.
  // The movements are then merged into one timeline, and apuradoAte becomes the latest of those
  // months.
  const contas = empresas.map(empresa => contaNaEmpresa(busca, empresa))
  return montarExtrato(
    busca,
    contas.flatMap(({ brutos }) => brutos),
    {
      saldoDescontoCentavos: somaDe(contas, ({ saldoDescontoCentavos }) => saldoDescontoCentavos),
      apuradoAte:
        contas
          .flatMap(({ apuradoAte }) => apuradoAte ?? [])
          .sort()
          .at(-1) ?? null,
      fonte: null,
    },
  )
}

interface Historico extends ContaNosPedidos {
  apuracoes: readonly ApuracaoComPessoas[]
  /** Todos os meses apurados, de quem só traz as apurações de alguns. */
  cabecalhos?: readonly Pick<ApuracaoComPessoas, 'competencia' | 'empresaId'>[]
  empresaId?: string | null
  /** Só as apurações de antes dele. */
  ate?: Mes | null
}

/** Todas as diferenças e todos os acertos, mês a mês. */
export function extratoPeloHistorico({ ate, cabecalhos, ...busca }: Historico): ExtratoDaConta {
  // Without a company in the search, busca.empresaId ?? empresaId compares each entry with itself
  // and all companies pass. The limit ate is exclusive.
  const valem = <A extends Pick<ApuracaoComPessoas, 'competencia' | 'empresaId'>>(todas: readonly A[]) =>
    todas.filter(
      ({ competencia, empresaId }) =>
        ehMes(competencia) && (!ate || competencia < ate) && (busca.empresaId ?? empresaId) === empresaId,
    )
  const apuracoes = valem(busca.apuracoes)
  // Quem se transferiu tem meses que só uma das empresas apurou.
  const apurados = new Set(valem(cabecalhos ?? apuracoes).map(uma => `${uma.competencia} ${uma.empresaId}`))
  // A month counts as closed only for the company that closed it, unlike contaNaEmpresa, where
  // everything up to the last apuração does.
  const apurado = (mes: Mes, empresaId: string) => apurados.has(`${mes} ${empresaId}`)
  const diferencas: Movimento[] = []
  let pendente = 0
  for (const apuracao of apuracoes) {
    const conta = apuracao.pessoas[busca.funcionarioId]?.contas[busca.chave]
    // A soSaldo entry only repeats a balance from earlier months, so it brings no difference of
    // its own to this history.
    if (!conta || conta.soSaldo) continue
    pendente += inteiro(conta.descontoDiferencaCentavos)
    diferencas.push({
      competencia: apuracao.competencia,
      tipo: 'diferenca',
      origem: origemDe(apuracao),
      centavos: inteiro(conta.diferencaCentavos),
      porPosto: conta.diferencaPorPosto,
      texto: fraseDaDiferenca(conta.diferencaCentavos),
    })
  }
  // No starting limit is given, because the history begins from zero and needs every acerto to
  // offset the differences listed above.
  const { brutos, desconto } = movimentosDeAcerto({ ...busca, depoisDe: null, apurado })
  const meses = diferencas.map(({ competencia }) => competencia).sort()
  return montarExtrato(busca, [...diferencas, ...brutos], {
    saldoDescontoCentavos: pendente - desconto,
    apuradoAte: meses.at(-1) ?? null,
    fonte: null,
  })
}

export function contasConhecidas(apuracoes: readonly ApuracaoComPessoas[], pedidos: readonly PedidoBeneficio[]) {
  const pessoas = new Map<string, { nome: string; chaves: Set<string> }>()
  function conhecer(funcionarioId: string, chave: string, nome?: string) {
    // The first name found stays. Apurações are read before orders because they carry the name;
    // someone known only from an order is listed under the id.
    const pessoa = pessoas.get(funcionarioId) ?? { nome: nome || funcionarioId, chaves: new Set<string>() }
    pessoa.chaves.add(chave)
    pessoas.set(funcionarioId, pessoa)
  }
  for (const apuracao of apuracoes)
    for (const [id, { nome, contas }] of Object.entries(apuracao.pessoas))
      for (const chave of Object.keys(contas)) conhecer(id, chave, nome)
  for (const pedido of pedidos.filter(pedidoVivo))
    for (const { funcionarioId } of acertosDe(pedido)) conhecer(funcionarioId, chaveDaConta(pedido))
  return pessoas
}
