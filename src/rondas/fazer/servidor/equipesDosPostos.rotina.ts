import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ronda } from '../../tipos'
import { refazerEquipe } from './refazerEquipe'

/** Com o dia mudam os turnos que estão por perto, e sai quem tinha a saída marcada. */
export default rotinaPorAmbiente({
  quando: '5 0 * * *',
  async executar({ ambiente }, { banco }) {
    const rondas = await banco.buscar<Ronda>(`orgs/${ambiente}/rondas`)
    await refazerEquipe(
      banco,
      ambiente,
      rondas.map(({ postoId }) => postoId),
    )
  },
})
