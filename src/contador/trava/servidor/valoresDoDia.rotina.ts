import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { aplicarValores } from './aplicarValores'
import { religarATrava } from './religarATrava'

export default rotinaPorAmbiente({
  quando: '5 0 * * *',
  async executar({ ambiente, ultimaFeita }, { banco }) {
    const feita = await ultimaFeita()
    const seguinte = feita ? somarDias(diaNoFuso(feita), 1) : hoje()
    const esteveParado = seguinte < hoje()
    // Também o que começou a valer com o servidor parado, como a tabela de 1º de janeiro.
    await aplicarValores(banco, ambiente, { desdeDia: esteveParado ? seguinte : hoje() })
    await religarATrava(banco, ambiente)
  },
})
