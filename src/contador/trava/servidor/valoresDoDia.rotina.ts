import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { aplicarValores } from './aplicarValores'
import { religarATrava } from './religarATrava'

export default rotinaPorAmbiente({
  quando: '5 0 * * *',
  async executar({ ambiente }, { banco }) {
    await aplicarValores(banco, ambiente)
    await religarATrava(banco, ambiente)
  },
})
