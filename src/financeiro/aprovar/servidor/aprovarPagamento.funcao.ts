import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { decidirPelaAlcada, decisaoPedida, idDoAlvo, podeVirADecidir } from './decidirPelaAlcada'
import { pagamentos } from './fontesComAlcada'

export default funcao({
  entrada: decisaoPedida.extend({ despesaId: idDoAlvo }),
  quem: podeVirADecidir,
  executar: ({ despesaId, ...decisao }, contexto) => decidirPelaAlcada(pagamentos, despesaId, decisao, contexto),
})
