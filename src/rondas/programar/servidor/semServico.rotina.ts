import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { marcarSemServico } from './semServico'

/** O tempo também muda os dias que se julgam. */
export default rotinaPorAmbiente({
  quando: '5 0 * * *',
  executar: ({ ambiente }, { banco }) => marcarSemServico(banco, ambiente),
})
