/*
 * Approves or refuses one payment by the same path as purchases; only the source and the name of
 * the id, `despesaId`, differ.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { umId } from '@/data/servidor/umId'
import { decidirPelaAlcada, decisaoPedida, podeVirADecidir } from './decidirPelaAlcada'
import { pagamentos } from './fontesComAlcada'

export default funcao({
  entrada: decisaoPedida.extend({ despesaId: umId }),
  quem: podeVirADecidir,
  executar: ({ despesaId, ...decisao }, contexto) => decidirPelaAlcada(pagamentos, despesaId, decisao, contexto),
})
