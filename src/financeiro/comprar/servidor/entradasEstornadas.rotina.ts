/*
 * Every ten minutes, finds the warehouse documents of an environment that reverse a delivery and
 * applies to the purchases the ones they do not reflect yet. The purchases are read in one batch
 * to pick the work, then estornarNaCompra rereads each chosen one inside its own transaction.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { entregaEstornada, PREFIXO_DAS_ENTREGAS } from '../receberCompra'
import type { Compra } from '../tipos'
import { estornarNaCompra } from './estornarNaCompra'

/**
 * The two bounds together work as a prefix search, since "~" sorts after ASCII letters, digits and
 * hyphens.
 */
const ESTORNOS: Filtro[] = [
  ['estornaDocumentoId', '>=', PREFIXO_DAS_ENTREGAS],
  ['estornaDocumentoId', '<', `${PREFIXO_DAS_ENTREGAS}~`],
]

/** As que o almoxarifado estornou antes de os pedidos o saberem, como as de uma cópia trazida de volta. */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'almox_documentos', filtros: ESTORNOS }],
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const estornos = await banco.buscar<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos`, { filtros: ESTORNOS })
    const ids = [...new Set(estornos.flatMap(({ compraId }) => compraId || []))]
    if (!ids.length) return
    const compras = mapaPorId(await banco.buscar<Compra>(`${raiz}/compras`, { filtros: [[CAMPO_ID, 'in', ids]] }))
    // Oldest first, so several reversals of one purchase are applied in the order they happened.
    for (const estorno of estornos.toSorted((a, b) => (a.quando < b.quando ? -1 : 1))) {
      const compra = compras.get(estorno.compraId ?? '')
      // Index 0 is a valid delivery, hence the comparison with null.
      if (compra && entregaEstornada(compra, estorno) !== null) await estornarNaCompra(banco, ambiente, estorno)
    }
  },
})
