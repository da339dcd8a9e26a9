/*
 * Rechecks a field expense's reimbursement when the payable born from it enters or leaves the
 * cancelled state.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { conferirReembolso } from './conferirReembolso'

export default gatilho<Despesa>({
  colecao: 'despesas',
  // A deleted payable counts as cancelled, so deleting one already Cancelada changes nothing;
  // creation has no antes and is skipped.
  quando: ({ antes, depois }) =>
    !!antes?.origemCampo && (antes.status === 'Cancelada') !== (!depois || depois.status === 'Cancelada'),
  executar: ({ ambiente, antes }, { banco }) => conferirReembolso(banco, ambiente, antes!.origemCampo!.despesaCampoId),
})
