/*
 * Calculates a company's benefit month from its paid orders and the punches, and stores the result
 * as a numbered version. Reading and assembling come first and write nothing; a broken chain of
 * earlier months comes back as a refusal, which the caller must check before storing. Storing goes
 * in small commits, with the header last in a transaction. The version chosen while assembling is
 * checked again there, so two runs based on the same state cannot both take effect.
 */
import { caminhoDaColecao, novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { fatiar } from '@/data/empresa/fatiar'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import { PEDIDOS } from '../../pedidos/blocos'
import { pedidoPaga } from '../../pedidos/estados'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import { lerBaseDoPedido } from '../../pedidos/servidor/lerBaseDoPedido'
import type { CabecalhoDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { apuradorDaCompetencia } from '../apuracaoDaCompetencia'
import { fraseDosMesesPulados, mesesSemApuracao } from '../cadeia'
import { type ApuracaoMontada, montarApuracaoParaGravar } from '../montarApuracao'
import { rotuloDaCompetencia, valorComSinal } from '../textos'
import { APURACOES, type ApuracaoBeneficio, EXTRATOS, LOTES_DAS_APURACOES } from '../tipos'
import { batidasComOPosto, type ContaDaEmpresa, lerContaDaEmpresa, lerLinhas, percorrerOPonto } from './leituras'

interface MesDaEmpresa {
  competencia: Mes
  empresaId: string
}

/** Gravada sobre uma anterior que não vale, a apuração já nasceria desatualizada. */
function defeitoDaCadeia(
  { ultima, retrato, estado, pedidos }: ContaDaEmpresa,
  { competencia, empresaId }: MesDaEmpresa,
) {
  // With no earlier run there is no balance to inherit, so nothing in the chain can be broken.
  if (!ultima) return null
  const mes = rotuloDaCompetencia(ultima.competencia)
  const motivo = estado.get(ultima.id)
  // The incomplete picture is reported before the outdated state, and skipped months are looked
  // for only when the last run itself holds. The user thus gets one thing to redo at a time.
  if (!retrato) return `As pessoas da apuração de ${mes} não vieram inteiras — refaça aquela apuração antes.`
  if (motivo) return `A apuração de ${mes} está desatualizada (${motivo}) — refaça aquela apuração antes.`
  return fraseDosMesesPulados(mesesSemApuracao({ empresaId, de: ultima.competencia, ate: competencia, pedidos }))
}

interface MesAApurar extends MesDaEmpresa {
  /** Os da empresa no mês, e no seguinte, que já podem ter abatido dele. */
  pedidos: readonly PedidoBeneficio[]
  base: BaseDoPedido
  semPressa?: boolean
}

/** Pelos pedidos, e não pela ficha: a quem se corrigiu a empresa errada, ela não diz que já foi de outra. */
async function lerComprasDeOutras(
  banco: Banco,
  ambiente: string,
  { competencia, empresaId }: MesDaEmpresa,
  doMes: readonly PedidoBeneficio[],
) {
  // Only people bought for here this month matter; an order from another company counts when it
  // pays and shares at least one of them.
  const compradas = new Set(doMes.flatMap(({ pessoasIds }) => pessoasIds))
  const deOutras = await banco.buscar<CabecalhoDoPedido>(caminhoDaColecao(ambiente, PEDIDOS), {
    filtros: [
      ['competencia', '==', competencia],
      ['empresaId', '!=', empresaId],
    ],
  })
  const ids = deOutras.flatMap(({ id, pessoasIds, ...pedido }) =>
    pedidoPaga(pedido) && pessoasIds.some(pessoa => compradas.has(pessoa)) ? id : [],
  )
  // Headers were enough to choose, and the full orders are read only for the chosen ids. With
  // none, the query is skipped rather than sent with an empty list.
  return ids.length ? pedidosDoAmbiente(banco, ambiente).pedidos([[CAMPO_ID, 'in', ids]]) : []
}

/** O que o mês foi, pelo que se sabe agora; o saldo que ele traz é de quem grava. */
export async function apurarOMes(banco: Banco, ambiente: string, { semPressa, ...mes }: MesAApurar) {
  const { competencia, pedidos } = mes
  // The list may also hold next month's orders and ones that do not pay. Lines are read for this
  // month's paying orders, while the whole list still goes to the calculation, which needs later
  // deductions.
  const doMes = pedidos.filter(pedido => pedido.competencia === competencia && pedidoPaga(pedido))
  const linhasDe = await lerLinhas(banco, ambiente, doMes)
  const deOutras = await lerComprasDeOutras(banco, ambiente, mes, doMes)
  const { pessoasIds, apurar, resultado } = apuradorDaCompetencia({ ...mes, linhasDe, deOutras, agora: new Date() })
  // The calculation accumulates person by person through the `apurar` callback, so the result may
  // be taken only after the whole walk has finished.
  await percorrerOPonto(banco, ambiente, { mes: competencia, pessoasIds, fonte: batidasComOPosto, semPressa }, apurar)
  return resultado()
}

export async function apurarNoServidor(
  banco: Banco,
  ambiente: string,
  pedido: MesDaEmpresa & Pick<ApuracaoBeneficio, 'motivo' | 'apuradoPorNome'>,
) {
  const { competencia, empresaId } = pedido
  const conta = await lerContaDaEmpresa(banco, ambiente, pedido)
  const { pedidos } = conta
  const base = await lerBaseDoPedido(banco, ambiente, competencia)
  const apurada = await apurarOMes(banco, ambiente, { competencia, empresaId, pedidos, base })
  // A month never stored starts at version 1; one stored at version 2 is assembled as 3. This
  // number is a proposal until the transaction confirms it.
  const guardada = conta.cabecalhos.find(cabecalho => cabecalho.competencia === competencia)
  const montada = montarApuracaoParaGravar({
    ...pedido,
    apurada,
    pedidos,
    cadeia: conta.retrato,
    versao: (guardada?.versao ?? 0) + 1,
    gravacao: novoId(),
    apuradoEm: new Date().toISOString(),
    empresaNome:
      base.empresas.find(({ id }) => id === empresaId)?.nome ??
      pedidos.find(outro => outro.competencia === competencia)?.empresaNome ??
      '',
  })
  // Months in year-month form sort chronologically as text, so the ones to redo come out oldest
  // first.
  const seguintes = conta.cabecalhos.flatMap(outra => (outra.competencia > competencia ? outra.competencia : []))
  // A defect in the chain takes precedence over a refusal from the assembly. Either way the
  // figures are returned, so a preview can still show them.
  return {
    ...montada,
    apurada,
    recusa: defeitoDaCadeia(conta, pedido) ?? montada.recusa,
    seguintes: seguintes.sort(),
  }
}

/**
 * Records per commit, lots and extracts apart: 17 lots go in three commits of 8, 8 and 1, and 450
 * extracts in 200, 200 and 50.
 */
const LOTES_POR_COMMIT = 8
const EXTRATOS_POR_COMMIT = 200

/** O cabeçalho vai por último: interrompida a gravação, continua valendo a versão de antes. */
export async function gravarApuracao(
  banco: Banco,
  ator: Ator,
  { cabecalho, lotes, extratos }: ApuracaoMontada,
): Promise<void> {
  const caminho = (colecao: string, id: string) => `${caminhoDaColecao(ator.orgId, colecao)}/${id}`
  // Each slice is committed before the next begins, so a failure can leave earlier slices written.
  // The id goes into the path and is left out of the stored data.
  async function guardar(colecao: string, registros: readonly { id: string }[], porCommit: number) {
    for (const fatia of fatiar(registros, porCommit)) {
      const lote = banco.lote()
      for (const { id, ...dados } of fatia) lote.gravar(caminho(colecao, id), dados)
      await banco.escrever(lote)
    }
  }
  await guardar(LOTES_DAS_APURACOES, lotes, LOTES_POR_COMMIT)
  await guardar(EXTRATOS, extratos, EXTRATOS_POR_COMMIT)

  const { id, ...dados } = cabecalho
  const { versao, motivo, totais, empresaNome, apuradoPorNome } = dados
  const mes = rotuloDaCompetencia(dados.competencia)
  await banco.transacao(async t => {
    const guardada = await t.ler<ApuracaoBeneficio>(caminho(APURACOES, id))
    // If version 1 is stored and two runs both prepared version 2, the first finds 1 and passes;
    // the second finds 2 and is aborted. Its lots and extracts are already written by then, but
    // its header is not.
    if ((guardada?.versao ?? 0) !== versao - 1)
      throw new ErroDaNuvem(
        'aborted',
        `Outra pessoa acabou de apurar ${mes}. Confira a apuração dela antes de refazer.`,
      )
    t.gravar(caminho(APURACOES, id), dados)
    // The trail entry shares the header's transaction, so neither is stored without the other. An
    // empty reason adds nothing after the version.
    anotarAcaoNaTrilha(t, ator, {
      colecao: APURACOES,
      docId: id,
      alvo: `Conta corrente ${mes} — ${empresaNome}`,
      resumo: `${apuradoPorNome} apurou ${mes} (v${versao}${motivo && `: ${motivo}`}): ${totais.pessoas} pessoa(s), diferença ${valorComSinal(totais.diferencaCentavos)}`,
    })
  })
}
