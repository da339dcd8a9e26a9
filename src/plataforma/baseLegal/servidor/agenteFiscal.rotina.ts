/*
 * Starts a reading of the sources daily at 5:30 when the saved settings have scheduling on.
 */
import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { AJUSTES_DO_AGENTE, type AjustesDoAgente, lerAsFontes } from './lerAsFontes'

export default rotina({
  quando: '30 5 * * *',
  async executar(meios) {
    const ajustes = await meios.banco.ler<AjustesDoAgente>(AJUSTES_DO_AGENTE)
    if (ajustes?.agendamentoLigado) await lerAsFontes(meios)
  },
})
