import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { ehEntrada } from '@/ponto/frequencia/tiposDeBatida'
import { postoDaBatida } from '@/ponto/frequencia/turnosDeBatidas'
import type { Ponto } from '@/ponto/tipos'
import { acertarAlarmesDe } from './acertarAlarmes'

/** Nulo, se não diz que alguém chegou num dia que já passou. */
const chegadaDeDiasAtras = (batida: Ponto | null): string | null =>
  batida && !batida.desconsiderada && (!batida.tipo || ehEntrada(batida.tipo)) && diaNoFuso(batida.data) < hoje()
    ? batida.data
    : null

/** A batida que um aparelho sem sinal guardou dias, ou o DP digitou, a que ele desconsidera, e a que passa a dizer o posto. As importadas acertam-nos com o lote. */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando({ antes, depois }) {
    const [era, ficou] = [chegadaDeDiasAtras(antes), chegadaDeDiasAtras(depois)]
    return era !== ficou || (!!era && postoDaBatida(antes!) !== postoDaBatida(depois!))
  },
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { funcionarioId } = (depois ?? antes)!
    for (const data of new Set([antes, depois].map(chegadaDeDiasAtras))) {
      if (!data) continue
      const dia = diaNoFuso(data)
      // O turno da noite é do dia em que começa.
      const periodo = { de: somarDias(dia, -1), ate: somarDias(dia, 1) }
      await acertarAlarmesDe(banco, raiz, funcionarioId, periodo, em)
    }
  },
})
