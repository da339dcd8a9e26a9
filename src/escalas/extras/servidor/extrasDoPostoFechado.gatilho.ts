import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import { postoAtivo } from '../../jornada/situacaoDoPosto'
import type { Posto } from '../../tipos'
import { acertarExtrasDe } from './acertarExtra'

const mudancasDaSituacao = (posto: Posto | null) =>
  (posto?.anteriores ?? []).flatMap(({ campo, ate }) => (campo === 'status' ? somarDias(ate, 1) : []))

/** A cobertura marcada para depois de o posto fechar não se paga; reaberto, volta a valer. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && postoAtivo(antes) !== postoAtivo(depois),
  executar({ ambiente, id, antes, depois, em }, { banco }) {
    // A situação pode ter mudado num dia que já passou, ou corrigir-se como se nunca tivesse mudado.
    const [de = ''] = [diaNoFuso(em), ...[antes, depois].flatMap(posto => mudancasDaSituacao(posto).slice(-1))].sort()
    return acertarExtrasDe(banco, ambiente, { postoId: id }, { de, ate: SEM_FIM }, em)
  },
})
