import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { andarComAFila } from './andarComAFila'

export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  executar: ({ ambiente }, meios) => andarComAFila(meios, ambiente),
})
