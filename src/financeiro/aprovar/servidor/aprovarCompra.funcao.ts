/*
 * Approves or refuses one purchase: the input is the shared decision plus `compraId`, split off
 * before `decidirPelaAlcada` judges and writes.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { umId } from '@/data/servidor/umId'
import { decidirPelaAlcada, decisaoPedida, podeVirADecidir } from './decidirPelaAlcada'
import { compras } from './fontesComAlcada'

export default funcao({
  entrada: decisaoPedida.extend({ compraId: umId }),
  quem: podeVirADecidir,
  executar: ({ compraId, ...decisao }, contexto) => decidirPelaAlcada(compras, compraId, decisao, contexto),
})
