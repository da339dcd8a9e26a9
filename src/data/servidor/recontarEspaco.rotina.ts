import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'

export default rotinaPorAmbiente({
  quando: '30 3 * * *',
  executar: ({ ambiente }, { arquivos }) => arquivos.recontarEspaco(ambiente),
})
