import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import { type Despesa, jaSaiuDinheiro } from '../../despesa'
import { gravarDespesas } from '../../servidor/gravarDespesas'
import { comAEntradaEstornada, contaCancelada, entregaEstornada } from '../receberCompra'
import type { Chegada, Compra } from '../tipos'
import type { CompraNaMesa } from './compraNaMesa'

const ATENCAO = 'ATENÇÃO'

/** Na de um mês fechado não se escreve: o pedido também o diz. */
async function anotarNaConta(t: Transacao, orgId: string, { id, observacao }: Despesa, aviso: string): Promise<void> {
  const campos = { observacao: [observacao, aviso].filter(Boolean).join('\n') }
  await gravarDespesas(t, { orgId }, [{ op: 'mudar', id, campos }])
}

export type EstornoDaEntrada = Pick<
  DocumentoDoAlmoxarifado,
  'compraId' | 'estornaDocumentoId' | 'linhas' | 'quando' | 'criadoPor' | 'observacao'
>

/**
 * O almoxarifado desfez a entrada de uma entrega: o pedido volta a esperar por ela. A conta fica, porque o fornecedor pode ter
 * entregado mesmo, e quem a paga fica avisado.
 */
export const estornarNaCompra = (banco: Banco, ambiente: string, estorno: EstornoDaEntrada): Promise<void> =>
  banco.transacao(async t => {
    const { compraId, linhas, quando, criadoPor, observacao } = estorno
    const mesa = abrirMesaDoServidor(t, ambiente)
    const compra = await t.ler<Compra>(`${mesa.raiz}/compras/${compraId}`)
    const entrega = compra ? entregaEstornada(compra, estorno) : null
    if (!compra || entrega === null) return
    const sairam = new Set(linhas.map(({ itemId }) => itemId))
    const itensIds = compra.itens
      .filter(({ almoxItemId, estoqueId }) => sairam.has(almoxItemId ?? (estoqueId ? idDoItemTrazido(estoqueId) : '')))
      .map(({ id }) => id)
    const { despesaId } = compra.recebimentos[entrega]!
    const despesa = despesaId ? await t.ler<Despesa>(`${mesa.raiz}/despesas/${despesaId}`) : null
    const em = diaNoFuso(quando)
    const dados = { em, itensIds, contaCancelada: !!despesaId && contaCancelada(despesa) }
    mudarComData(mesa, 'compras', compra, comAEntradaEstornada(compra, entrega, dados))
    if (!despesa || jaSaiuDinheiro(despesa)) return
    const aviso = `${ATENCAO}: em ${diaBr(em)}, ${criadoPor?.nome || 'o almoxarifado'} estornou a entrada deste material no estoque (${observacao}). Confira se ele chegou antes de pagar.`
    await anotarNaConta(t, ambiente, despesa, aviso)
  })

/** O que se estornou afinal chega: quem paga não cancela, pelo aviso, a única conta que há dele. */
export async function avisarQueChegou(
  { t, contexto, compra: { recebimentos } }: CompraNaMesa,
  chegadas: readonly Chegada[],
): Promise<void> {
  for (const { despesaId, entradaEstornada } of recebimentos) {
    const chegou = chegadas.some(({ itemId }) => entradaEstornada?.itensIds.includes(itemId))
    if (!despesaId || !chegou || entradaEstornada?.contaCancelada) continue
    const { orgId } = contexto.ator
    const despesa = await t.ler<Despesa>(`orgs/${orgId}/despesas/${despesaId}`)
    const porResponder = despesa?.observacao?.split('\n').at(-1)?.startsWith(ATENCAO)
    if (!despesa || !porResponder || jaSaiuDinheiro(despesa)) continue
    const aviso = `Em ${diaBr(hoje())}, este material chegou, e a conta dele é esta: não se lançou outra.`
    await anotarNaConta(t, orgId, despesa, aviso)
  }
}
