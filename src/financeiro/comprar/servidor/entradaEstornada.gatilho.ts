import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import type { Despesa } from '../../despesa'
import { gravarDespesas } from '../../servidor/gravarDespesas'
import { comAEntradaEstornada, contaCancelada, idDaEntrega } from '../receberCompra'
import type { Compra } from '../tipos'

/**
 * O almoxarifado desfez a entrada de uma entrega: o pedido volta a esperar por ela. A conta fica, porque o fornecedor pode ter
 * entregado mesmo, e quem a paga fica avisado.
 */
export default gatilho<DocumentoDoAlmoxarifado>({
  colecao: 'almox_documentos',
  quando: ({ antes, depois }) => !antes && !!depois?.compraId && !!depois.estornaDocumentoId,
  executar: ({ ambiente, depois }, { banco }) =>
    banco.transacao(async t => {
      const { compraId, estornaDocumentoId, linhas, quando, criadoPor, observacao } = depois!
      const mesa = abrirMesaDoServidor(t, ambiente)
      const compra = await t.ler<Compra>(`${mesa.raiz}/compras/${compraId}`)
      if (!compra) return
      const entrega = compra.recebimentos.findIndex((_, i) => idDaEntrega(compra.id, i) === estornaDocumentoId)
      const recebimento = compra.recebimentos[entrega]
      if (!recebimento || recebimento.entradaEstornada) return
      const sairam = new Set(linhas.map(({ itemId }) => itemId))
      const itensIds = compra.itens
        .filter(({ almoxItemId, estoqueId }) =>
          sairam.has(almoxItemId ?? (estoqueId ? idDoItemTrazido(estoqueId) : '')),
        )
        .map(({ id }) => id)
      const { despesaId } = recebimento
      const despesa = despesaId ? await t.ler<Despesa>(`${mesa.raiz}/despesas/${despesaId}`) : null
      const em = diaNoFuso(quando)
      const estorno = { em, itensIds, contaCancelada: !!despesaId && contaCancelada(despesa) }
      mudarComData(mesa, 'compras', compra, comAEntradaEstornada(compra, entrega, estorno))
      if (!despesa) return
      const aviso = `ATENÇÃO: em ${diaBr(em)}, ${criadoPor?.nome || 'o almoxarifado'} estornou a entrada deste material no estoque (${observacao}). Confira se ele chegou antes de pagar.`
      const campos = { observacao: [despesa.observacao, aviso].filter(Boolean).join('\n') }
      // Numa conta já paga, ou de um mês fechado, não se escreve: o aviso fica no pedido.
      await gravarDespesas(t, { orgId: ambiente }, [{ op: 'mudar', id: despesa.id, campos }])
    }),
})
