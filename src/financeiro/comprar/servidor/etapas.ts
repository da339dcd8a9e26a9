/*
 * Moves a purchase through its stages before and after delivery: adding quotes, choosing the
 * winner and the steps taken by hand. cotar appends a quote, escolher spreads the winning total
 * over the items and sends the purchase for approval, and mudarDeEtapa handles the remaining
 * manual moves, including going back to quoting. Each one checks the current stage before it hands
 * its changes to mudarACompra.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import type { SaldoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { limparAprovacao } from '../../aprovar/aprovacaoPagamento'
import type { Fornecedor } from '../../fornecedores/tipos'
import { aindaSeCota, errosDaCotacao, podeMudarDeEtapa, repartirValorNosItens } from '../compras'
import { type CotacaoDaCompra, type ItemDaCompra, SITUACOES_DA_COMPRA, type SituacaoDaCompra } from '../tipos'
import { avisosDoQueNaoVem } from './avisosDaConta'
import { type CompraNaMesa, mudarACompra } from './compraNaMesa'
import { avisarQueNaoChega } from './estornarNaCompra'

/**
 * Left optional so that cotar can tell an omitted term from a typed zero.
 */
const dias = z.int().min(0).max(3650).optional()

export const entradaDaCotacao = z.object({
  acao: z.literal('cotar'),
  compraId: umId,
  cotacao: z.object({
    fornecedorId: umIdOuVazio.default(''),
    fornecedorNome: z.string().trim().max(300).default(''),
    valorTotalCentavos: z.int(),
    prazoEntregaDias: dias,
    prazoPagamentoDias: dias,
    anexoUrl: z
      .string()
      .max(2000)
      .regex(/^(https?:\/\/|\/)/)
      .optional(),
  }),
})

export const entradaDaEscolha = z.object({ acao: z.literal('escolher'), compraId: umId, cotacaoId: umId })

/**
 * Accepts any stage name; mudarDeEtapa narrows it to those that may be reached by hand.
 */
export const entradaDoPasso = z.object({
  acao: z.literal('mudar'),
  compraId: umId,
  estado: z.enum(SITUACOES_DA_COMPRA),
})

/**
 * Ids come from the clock in milliseconds, moving forward while taken: at instant 1000, with c1000
 * and c1001 present, the result is c1002.
 */
function idDaCotacao(outras: readonly CotacaoDaCompra[], instante = Date.now()): string {
  return outras.some(outra => outra.id === `c${instante}`) ? idDaCotacao(outras, instante + 1) : `c${instante}`
}

export async function cotar(mesa: CompraNaMesa, { cotacao }: z.output<typeof entradaDaCotacao>): Promise<void> {
  const { t, contexto, compra } = mesa
  recusarSe(primeiroErro(errosDaCotacao(cotacao)))
  if (!aindaSeCota(compra)) throw recusa('Esse pedido não recebe mais cotações.')
  const { fornecedorId } = cotacao
  const fornecedor = fornecedorId
    ? await t.ler<Fornecedor>(`orgs/${contexto.ator.orgId}/fornecedores/${fornecedorId}`)
    : null
  // Just an explicit false counts as deactivated, so a supplier record without the field is
  // accepted.
  if (fornecedorId && (!fornecedor || fornecedor.ativo === false))
    throw recusa('Este fornecedor foi desativado ou apagado — escolha outro.')
  // The registered supplier name wins over the typed one. For payment days, a supplier default of
  // 30 fills in when the term is omitted, but a typed 0 stays 0, because zero means payment on the
  // spot.
  const nova: CotacaoDaCompra = {
    ...cotacao,
    id: idDaCotacao(compra.cotacoes),
    fornecedorNome: fornecedor?.nome || cotacao.fornecedorNome || 'Sem nome',
    prazoEntregaDias: cotacao.prazoEntregaDias ?? 0,
    prazoPagamentoDias: cotacao.prazoPagamentoDias ?? fornecedor?.prazoPagamentoDias ?? 0,
  }
  // The first quote takes a requisition to quoting; in any other stage the state stays as it is.
  mudarACompra(mesa, {
    cotacoes: [...compra.cotacoes, nova],
    ...(compra.estado === 'requisicao' && { estado: 'cotacao' }),
  })
}

/**
 * Gives one entry per item, in the order of itens, so the costs can be matched by position. An
 * item with no warehouse link, or whose balance document is not found, yields undefined.
 */
const custosNoAlmoxarifado = ({ t, raiz }: CompraNaMesa, itens: readonly ItemDaCompra[]) =>
  Promise.all(
    itens.map(async ({ almoxItemId, estoqueId }) => {
      // Older purchases carry just estoqueId, which has to be translated into the warehouse id.
      const itemId = almoxItemId ?? (estoqueId && idDoItemTrazido(estoqueId))
      return itemId
        ? (await t.ler<SaldoDoAlmoxarifado>(`${raiz}/almox_saldos/${itemId}`))?.custoMedioCentavos
        : undefined
    }),
  )

/**
 * Choosing again is possible while the purchase is still open to quotes: prices are spread anew
 * from the new total and the earlier approval is cleared. The cost reads finish before
 * mudarACompra is called, since its arguments are evaluated first.
 */
export async function escolher(mesa: CompraNaMesa, { cotacaoId }: z.output<typeof entradaDaEscolha>): Promise<void> {
  const { compra } = mesa
  const cotacao = compra.cotacoes.find(uma => uma.id === cotacaoId)
  if (!cotacao || !aindaSeCota(compra)) throw recusa('Esse pedido não pode receber cotação vencedora agora.')
  mudarACompra(mesa, {
    // O nível que alguém deu valia para a outra cotação.
    ...limparAprovacao({}),
    cotacaoVencedoraId: cotacaoId,
    itens: repartirValorNosItens(
      compra.itens,
      cotacao.valorTotalCentavos,
      await custosNoAlmoxarifado(mesa, compra.itens),
    ),
    estado: 'aguardando-aprovacao',
    motivoReprovacao: '',
  })
}

/** Às outras etapas só se chega escolhendo, aprovando, recusando ou recebendo. */
const PASSOS_A_MAO: readonly SituacaoDaCompra[] = ['cotacao', 'pedido', 'concluido', 'cancelado']

/** Responde o que fica por acertar com o fornecedor. */
export async function mudarDeEtapa(mesa: CompraNaMesa, { estado }: z.output<typeof entradaDoPasso>): Promise<string> {
  const { compra } = mesa
  if (!PASSOS_A_MAO.includes(estado) || !podeMudarDeEtapa(compra.estado, estado))
    throw recusa('Esse passo não é possível agora.')
  const acaba = estado === 'concluido' || estado === 'cancelado'
  // Ending the purchase means missing goods will not come, so the expenses already created are
  // annotated first, from the purchase as it stood before the change.
  if (acaba) await avisarQueNaoChega(mesa)
  const aviso = acaba ? await avisosDoQueNaoVem(mesa) : ''
  // Unit prices come from the winning quote, so a return to quoting removes both together. The
  // quotes themselves stay and can be chosen again.
  const semPrecos = compra.itens.map(({ precoUnitarioCentavos: _, ...item }) => item)
  mudarACompra(mesa, { estado, ...(estado === 'cotacao' && { cotacaoVencedoraId: '', itens: semPrecos }) })
  return aviso
}
