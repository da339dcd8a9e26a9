import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { refazerCaixa } from './manterCaixa'

/** Uma substituição começa e acaba à meia-noite, sem que nada seja gravado. */
export default rotinaPorAmbiente({
  quando: '1 0 * * *',
  executar: ({ ambiente }, { banco }) => refazerCaixa(banco, ambiente),
})
