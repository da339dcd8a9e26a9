import { recontarEspaco } from '@nuvem/servidor/arquivos/espaco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'

export default rotinaPorAmbiente({
  quando: '30 3 * * *',
  executar: ({ ambiente }, { banco }) => recontarEspaco(banco, ambiente),
})
