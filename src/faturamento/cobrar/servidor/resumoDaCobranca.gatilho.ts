/*
 * Refreshes a group's summary when an invoice that belonged to it changes, going by the state
 * before the write.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Fatura } from '../../tipos'
import { refazerResumoDaCobranca } from './cobrancaNaMesa'

export default gatilho<Fatura>({
  colecao: 'faturas',
  quando: ({ antes }) => !!antes?.agrupamento?.id,
  executar: ({ ambiente, antes }, { banco }) =>
    refazerResumoDaCobranca(banco, `orgs/${ambiente}`, antes!.agrupamento!.id),
})
