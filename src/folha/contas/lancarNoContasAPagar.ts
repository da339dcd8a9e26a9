/*
 * Launches a closed payroll in the accounts payable, from the first reading to the final phrase.
 * lancarNoContasAPagar reads the month, asks for confirmation if manual entries would be counted
 * again, and calls `lancar`, which decides the lines, cancels leftovers, applies the decisions and
 * marks the batch. MesALancar carries the computed lines and the accounts read at the start
 * through these steps. Decisions must come before the first write, because one doubtful line stops
 * the whole launch. Failures come back as an outcome with `deuCerto` false, not as an exception.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import {
  type CoberturaDosPedidos,
  coberturaDosPedidos,
  confirmacaoPelasContas,
  idDaContaDoPedido,
} from '@/beneficios/pagar/contaDoPedidoBeneficio'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import { pedidosGuardados } from '@/beneficios/pedidos/usePedidos'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { setItem } from '@/data/gravacao/itens'
import { camposDoCancelamento } from '@/data/lancamentos/conciliarDespesaEsperada'
import { type Despesa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { lerComLinhas } from '@/data/leituras/comLinhas'
import { lerComValores, lerUmaVez } from '@/data/leituras/umaVez'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { registrarAcaoNaTrilha } from '@/data/trilha/registrar'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { carimboDaLinha } from '@/financeiro/conciliacao/casar/carimbos'
import { gravarEmLevas } from '@/financeiro/pagar/chamadas'
import { type AjustesDoCaixa, diasDeVencimento } from '@/financeiro/projecao/ajustesDoCaixa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada } from '../folhaFechada'
import {
  type AplicacaoDaPonte,
  aplicarDecisoesDaPonte,
  type ContasAPagar,
  resumoDaPonte,
} from './aplicarDecisoesDaPonte'
import { ehProvisaoDaFolha } from './categoriasDaFolha'
import { decisoesDaPonte } from './decisoesDaPonte'
import { buscaDasDiarias } from './diariasEnviadas'
import { diaDosEncargos } from './diasDaFolha'
import { contasDaFolha } from './folhaNosLivros'
import { novoPedidoDaFolha, type PedidoDaFolha } from './pedidoDaFolha'
import { idAntigoDaPonte, lancamentosManuaisDaFolha, type PonteDaFolha, ponteDaFolha } from './ponteDaFolha'
import { sobrasDaPonte, valeNaoCancelado } from './sobrasDaPonte'

export interface PedidoDeLancar {
  fechada: FolhaFechada
  /**
   * Headers only; `decidir` reads the lines of the ones it needs.
   */
  fechadas: readonly CabecalhoDaFolha[]
  /**
   * Null when there is no batch yet; a cancelled one is treated the same way in loteLancado.
   */
  lote: PedidoDaFolha | null
  nomeDoPosto: ReadonlyMap<string, string>
  nomeDaEmpresa: (id: string) => string | undefined
  fechadoAte?: string | null
  feriadosExtras?: readonly Dia[]
  quem: string
  confirmar: (pedido: PedidoDeConfirmacao) => Promise<boolean>
}

export interface QuadroDoLancamento {
  parada: string | null
  travadas: string[]
  avisos: string[]
}

export interface DesfechoDoLancamento {
  frase: string
  deuCerto: boolean
  quadro?: QuadroDoLancamento
}

type Guardadas = ReadonlyMap<string, Despesa>

/**
 * `typeof import` serves only the types and is erased, so the server module isn't pulled in here;
 * the function is found by its name.
 */
const folhaPagaPeloBanco =
  noServidor<typeof import('@/financeiro/conciliacao/linhas/servidor/folhaPagaPeloBanco.funcao')>('folhaPagaPeloBanco')

const ACAO = 'lançar a folha no Contas a Pagar'

const lerPorId = async (ids: string[]): Promise<Guardadas> => mapaPorId(await lerComValores('despesas', CAMPO_ID, ids))

/**
 * Two queries, by date and by payroll month, since an entry may match only one of them. Merging by
 * id leaves one copy of those that match both.
 */
async function lerAsDoMes(mes: Mes): Promise<Guardadas> {
  const periodo = [onde('dataCompetencia', '>=', `${mes}-01`), onde('dataCompetencia', '<=', ultimoDiaDoMes(mes))]
  const lidas = await Promise.all([
    lerUmaVez('despesas', ...periodo),
    lerUmaVez('despesas', onde('competenciaFolha', '==', mes)),
  ])
  return mapaPorId(lidas.flat())
}

/** As leituras saem do que se leu no começo: o servidor confere de novo cada conta antes de a tocar. */
const contasAPagar = (guardadas: Guardadas): ContasAPagar => ({
  ler: async id => guardadas.get(id) ?? null,
  // gravarEmLevas returns the refusals, so an empty list means the deletion was accepted and gives
  // null.
  apagar: async id => (await gravarEmLevas([{ op: 'apagar', id }]))[0]?.erro ?? null,
  gravar: gravarEmLevas,
})

/** `contas` são as que os pedidos têm no Contas a Pagar. */
export function coberturaPelasContas(
  pedidos: readonly PedidoBeneficio[],
  competencia: Mes,
  contas: Guardadas,
): CoberturaDosPedidos {
  // An order whose account isn't in the map is passed on as null, not as an error.
  const confirmacoes = confirmacaoPelasContas(pedidos, id => contas.get(idDaContaDoPedido(id)) ?? null)
  return coberturaDosPedidos(pedidos, competencia, confirmacoes)
}

async function lerCobertura(competencia: Mes) {
  const pedidos = await pedidosGuardados.pedidos([['competencia', '==', competencia]])
  return coberturaPelasContas(pedidos, competencia, await lerPorId(pedidos.map(({ id }) => idDaContaDoPedido(id))))
}

interface MesALancar {
  ponte: PonteDaFolha
  /** Os de benefício que contaram na cobertura. */
  pedidos: string[]
  guardadas: Guardadas
}

async function lerOMes({ fechada, nomeDoPosto, feriadosExtras }: PedidoDeLancar): Promise<MesALancar> {
  const { competencia, pagamentoEm } = fechada
  // A failure here must stop the launch: without the coverage, the payroll could launch a vale
  // that a purchase order already pays. The new error keeps the cause and adds that nothing was
  // launched.
  const cobertos = await lerCobertura(competencia).catch(erro => {
    const motivo = mensagemDeErro(erro, 'ler os pedidos de benefício')
    throw new Error(
      `Não lancei nada: não consegui conferir os pedidos de compra de benefício desta competência. ${motivo}`,
    )
  })
  const [ajustes] = await lerUmaVez<AjustesDoCaixa>('financeiro_config', onde(CAMPO_ID, '==', 'caixa'))
  const { compromissos } = diasDeVencimento(ajustes, feriadosExtras)
  const vencimentoDosEncargos = diaDosEncargos(competencia, compromissos)
  return {
    ponte: ponteDaFolha({ fechada, nomeDoPosto, cobertos, vencimento: pagamentoEm, vencimentoDosEncargos }),
    pedidos: cobertos.pedidos,
    guardadas: await lerAsDoMes(competencia),
  }
}

async function decidir(pedido: PedidoDeLancar, ponte: PonteDaFolha, antigas: Guardadas | null) {
  const { fechada, fechadas, fechadoAte, nomeDaEmpresa } = pedido
  const outras = fechadas.filter(({ id, competencia }) => competencia === fechada.competencia && id !== fechada.id)
  // Without old entries there is no owner to look for, so the lines of the month's other closings
  // aren't read at all.
  const lidas = antigas?.size ? await Promise.all(outras.map(({ id }) => lerComLinhas(FOLHA_COM_LINHAS, id))) : []
  // When the reading failed, `antigas` is null and each line is marked 'falhou', which makes
  // decisoesDaPonte stop the batch. An empty map is another matter: the reading worked and there
  // are no old entries, so the lines are simply written.
  return decisoesDaPonte({
    ponte,
    idDoFechamento: fechada.id,
    fechadasDaCompetencia: lidas.filter(outra => !!outra),
    antigas: antigas ?? new Map(ponte.despesas.map(linha => [idAntigoDaPonte(linha), 'falhou' as const])),
    hoje: hoje(),
    fechadoAte,
    nomeDaEmpresa,
  })
}

/**
 * Cancels vale lines launched earlier that a benefit order now pays. With 3 to cancel and 1
 * refused, the notice counts 2 and the refused one goes to `travadas`; a refusal doesn't stop the
 * launch.
 */
async function tirarAsSobras(pedido: PedidoDeLancar, ponte: PonteDaFolha, guardadas: Guardadas, pedidos: string[]) {
  const { fechada, fechadoAte, quem } = pedido
  const sobras = sobrasDaPonte({ fechada, ponte, guardadas: [...guardadas.values()], hoje: hoje(), fechadoAte })
  const marcas = { pedidosConsiderados: pedidos, canceladaPelaCobertura: true }
  const recusas = await gravarEmLevas(
    sobras.cancelar.map(({ id, motivo }) => ({
      op: 'mudar',
      id,
      campos: { ...camposDoCancelamento(motivo, quem, agoraEmISO()), ...marcas },
    })),
  )
  const recusadas = recusas.map(({ id, erro }) => valeNaoCancelado(guardadas.get(id)?.valorCentavos ?? 0, erro))
  const canceladas = sobras.cancelar.length - recusas.length
  const aviso = `${canceladas} linha(s) de VT/VR lançadas antes pela folha foram canceladas: o pedido de compra de benefício passou a pagar esse vale.`
  return { travadas: [...recusadas, ...sobras.travadas], avisos: canceladas ? [aviso] : [] }
}

/**
 * The docId depends only on the closing, so a second relaunch of the same payroll uses the same
 * one.
 */
function anotarAsTrocas({ fechada, quem }: PedidoDeLancar, { substituidas }: AplicacaoDaPonte) {
  if (!substituidas.length) return
  const mes = mesBr(fechada.competencia)
  registrarAcaoNaTrilha({
    colecao: 'despesas',
    docId: `ponte-folha-transicao-${fechada.id}`,
    alvo: `Folha ${mes} — troca do id antigo`,
    resumo: `${quem} relançou a folha de ${mes} e substituiu ${substituidas.length} lançamento(s) do formato antigo (sem a empresa) pelo novo: ${substituidas.join(', ')}`,
  })
}

/** O DP não lê as contas: só por este registro sabe que a folha foi lançada, ainda que ninguém lhe tenha pedido o lote. */
function loteLancado(
  { fechada, lote, quem }: PedidoDeLancar,
  { despesas, totalCentavos }: PonteDaFolha,
  lancados: number,
) {
  const { competencia, empresaId } = fechada
  const em = agoraEmISO()
  const semLote = !lote || lote.estado === 'cancelado'
  const novo = semLote && novoPedidoDaFolha({ competencia, quantos: despesas.length, totalCentavos, por: quem, em })
  // With an open batch `novo` is false, and spreading false adds nothing: only the launch fields
  // are sent. Otherwise the whole record goes, and the fields that come after it set the state to
  // 'lancado'.
  return { ...(novo && { ...novo, empresaId }), estado: 'lancado', lancados, lancadoPor: quem, lancadoEm: em }
}

async function concluir(pedido: PedidoDeLancar, feito: AplicacaoDaPonte, ponte: PonteDaFolha) {
  const { fechada } = pedido
  const { gravadas, erro } = feito
  const total = ponte.despesas.length
  // An error halfway leaves the batch unmarked, so that the launch can be repeated. The phrase
  // tells how far it got, say 4 of 10; with 0 written, only the error is shown.
  if (erro) {
    const frase = mensagemDeErro(erro, ACAO)
    const noMeio = `Lancei ${gravadas} de ${total} e parei. ${frase} Resolvido isso, clique de novo: os que já entraram não duplicam.`
    return { frase: gravadas ? noMeio : frase, deuCerto: false }
  }
  const { aviso, deFora } = resumoDaPonte(feito, fechada.competencia)
  // Com tudo recusado, o lote continua à espera: "lançado" diria ao DP que não há mais nada a fazer.
  if (!gravadas) return { frase: aviso, deuCerto: !deFora }
  // The accounts are already written at this point, so a failure to save the batch gets its own
  // phrase; as an exception it would end in the general error, which doesn't say that the lines
  // went in. Lines left out make `deuCerto` false even when the save works.
  return setItem('folha_pedidos', fechada.id, loteLancado(pedido, ponte, gravadas)).then(
    () => ({ frase: aviso, deuCerto: !deFora }),
    () => ({ frase: `Lancei tudo, mas não consegui marcar o pedido como concluído. ${aviso}`, deuCerto: false }),
  )
}

async function lancar(
  pedido: PedidoDeLancar,
  { ponte, pedidos, guardadas }: MesALancar,
): Promise<DesfechoDoLancamento> {
  const { fechada, fechadoAte } = pedido
  // The failure becomes null instead of an exception, so that `decidir` can turn it into a stop
  // with a reason for each line.
  const antigas = await lerPorId(ponte.despesas.map(idAntigoDaPonte)).catch(() => null)
  const decisoes = await decidir(pedido, ponte, antigas)
  if (!decisoes.pode)
    return {
      frase: 'Não lancei nada: há lançamento antigo que não dá para decidir com segurança. O motivo está no quadro.',
      deuCerto: false,
      quadro: { parada: decisoes.motivoDaParada, travadas: [], avisos: [] },
    }
  // The first write of `lancar`, hence after the check on `pode`.
  const sobras = await tirarAsSobras(pedido, ponte, guardadas, pedidos)
  // On equal ids the entry from `antigas` wins, as it was read later.
  const contas = contasAPagar(new Map([...guardadas, ...(antigas ?? [])]))
  const jaLancado = somaDe(contasDaFolha(fechada, [...guardadas.values()]), ({ valorCentavos }) => valorCentavos)
  // How much the payroll adds to what the books held: 120000 now against 100000 launched gives
  // 20000, and a cheaper payroll gives a negative number. `guardadas` isn't read again after
  // tirarAsSobras, so lines cancelled there still count as launched.
  const encareceu = ponte.totalCentavos - jaLancado
  const feito = await aplicarDecisoesDaPonte(decisoes, contas, hoje(), fechadoAte, encareceu)
  anotarAsTrocas(pedido, feito)
  const { trocas } = resumoDaPonte(feito, fechada.competencia)
  const avisos = [...(trocas ? [trocas] : []), ...decisoes.avisos, ...sobras.avisos]
  const quadro = { parada: null, travadas: [...feito.travadas, ...sobras.travadas], avisos }
  return { ...(await concluir(pedido, feito, ponte)), quadro }
}

const CONTAS_A_VISTA = 5

/**
 * Gives a hint only for an entry created by a reconciliation line whose stamp is found; otherwise
 * it adds nothing to the text.
 */
function comoSeTira(despesa: Despesa): string {
  const linha = despesa.criadoPelaLinha && carimboDaLinha(despesa, despesa.criadoPelaLinha)
  return linha ? ` (desfaça na Conciliação a linha de ${diaBr(linha.em)})` : ''
}

/** O que já está lançado à mão e esta folha contaria outra vez; nulo quando não há nada. */
async function perguntaDoQueDobra({ fechada }: PedidoDeLancar, { ponte, guardadas }: MesALancar) {
  const { competencia, empresaId, pagamentoEm } = fechada
  // Without a payment day there is nothing to match in the bank, so the server isn't called.
  const doBanco = pagamentoEm ? await folhaPagaPeloBanco({ competencia, empresaId, pagamentoEm }) : []
  const diarias = await lerUmaVez(
    'extras',
    ...buscaDasDiarias({ de: competencia, ate: competencia }).map(filtro => onde(...filtro)),
  )
  const doMes = [...guardadas.values()].filter(despesa => passaNaEmpresa(despesa.empresaId, empresaId))
  const {
    avisos: [aviso],
    contas,
  } = lancamentosManuaisDaFolha({
    competencia,
    despesas: [...mapaPorId([...doMes, ...doBanco]).values()],
    // As férias já pagas passam a uso da provisão que se lança agora: não dobram nada.
    categorias: new Set(ponte.despesas.filter(um => !ehProvisaoDaFolha(um)).map(({ categoriaId }) => categoriaId)),
    daFolha: new Set(doBanco.map(({ id }) => id)),
    diarias: diarias.filter(({ empresaDaPessoa }) => passaNaEmpresa(empresaDaPessoa, empresaId)),
  })
  // No notice means nothing to confirm, and the launch goes ahead without a question.
  if (!aviso) return null
  // Largest first and cut at five: 8 accounts give 5 bullets and "e mais 3".
  const aVista = contas.toSorted((a, b) => b.valorCentavos - a.valorCentavos).slice(0, CONTAS_A_VISTA)
  const lista = aVista.map(
    conta => `• ${nomeDaDespesa(conta)}, ${formatarCentavos(conta.valorCentavos)}${comoSeTira(conta)}`,
  )
  const resto = contas.length - aVista.length
  return [aviso, '', ...lista, ...(resto ? [`e mais ${resto}`] : []), '', 'Lançar mesmo assim?'].join('\n')
}

/** Nulo quando quem lança desiste. */
export async function lancarNoContasAPagar(pedido: PedidoDeLancar): Promise<DesfechoDoLancamento | null> {
  try {
    const mes = await lerOMes(pedido)
    const mensagem = await perguntaDoQueDobra(pedido, mes)
    // The `await` matters: returning the bare promise would let its failure escape this catch.
    if (!mensagem) return await lancar(pedido, mes)
    const quer = await pedido.confirmar({
      titulo: 'Já há folha lançada à mão',
      tom: 'atencao',
      mensagem,
      confirmar: 'Lançar mesmo assim',
    })
    // The month is read again because the accounts may have changed while the question was open.
    // The question isn't repeated with the new data.
    return quer ? await lancar(pedido, await lerOMes(pedido)) : null
  } catch (erro) {
    return { frase: mensagemDeErro(erro, ACAO), deuCerto: false }
  }
}
