/*
 * Daily at 03:30, recounts each environment's file space, then sweeps interrupted files, passing
 * the scheduled instant.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'

export default rotinaPorAmbiente({
  quando: '30 3 * * *',
  async executar({ ambiente, marcada }, { arquivos }) {
    await arquivos.recontarEspaco(ambiente)
    await arquivos.varrerInterrompidos(ambiente, marcada.getTime())
  },
})
