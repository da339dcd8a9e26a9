import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { medirOperacao } from './medirOperacao'

export default rotinaPorAmbiente({
  quando: '30 4 * * *',
  // Perdida a hora, corre quando o servidor volta, com as pessoas a trabalhar.
  executar: ({ ambiente }, { banco }) => medirOperacao(banco, ambiente, new Date(), { semPressa: true }),
})
