import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'

/** Lê tudo o que a empresa guarda: uma vez por mês chega, porque o que sobra só ocupa espaço. */
export default rotinaPorAmbiente({
  quando: '30 4 15 * *',
  executar: ({ ambiente, marcada }, { arquivos }) => arquivos.varrerSemUso(ambiente, marcada.getTime()),
})
