/*
 * Brings the agenda of an ambiente up to date daily at 00:05.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { manterAgenda } from './manterAgenda'

export default rotinaPorAmbiente({
  quando: '5 0 * * *',
  executar: ({ ambiente }, { banco }) => manterAgenda(banco, ambiente),
})
