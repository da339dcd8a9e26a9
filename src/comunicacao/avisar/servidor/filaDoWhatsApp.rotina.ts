import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { andarComAFila } from './andarComAFila'

export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  executar: ({ ambiente }, casa) => andarComAFila(casa, ambiente),
})
