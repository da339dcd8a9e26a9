import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { medirOperacao } from './medirOperacao'

export default rotinaPorAmbiente({
  quando: '30 4 * * *',
  executar: ({ ambiente }, { banco }) => medirOperacao(banco, ambiente),
})
