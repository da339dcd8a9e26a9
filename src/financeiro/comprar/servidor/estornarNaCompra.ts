import type { Banco } from '@nuvem/servidor/banco'
import { idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import { type Despesa, jaSaiuDinheiro } from '../../despesa'
import { gravarDespesas } from '../../servidor/gravarDespesas'
import { comAEntradaEstornada, contaCancelada, entregaEstornada } from '../receberCompra'
import type { Compra } from '../tipos'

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
    const aviso = `ATENÇÃO: em ${diaBr(em)}, ${criadoPor?.nome || 'o almoxarifado'} estornou a entrada deste material no estoque (${observacao}). Confira se ele chegou antes de pagar.`
    const campos = { observacao: [despesa.observacao, aviso].filter(Boolean).join('\n') }
    // Na de um mês fechado não se escreve: o aviso fica no pedido.
    await gravarDespesas(t, { orgId: ambiente }, [{ op: 'mudar', id: despesa.id, campos }])
  })
