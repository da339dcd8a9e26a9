import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import type { Ponto } from '@/ponto/tipos'
import { postoDaBatida } from '../../batidas/turnosDeBatidas'
import type { RondaComecada } from '../../valendo/presenca'
import { acertarAlarmesDe } from './acertarAlarmes'

type Registro = Ponto | RondaComecada

/** Nulo, se não prova que alguém veio num dia que já passou. */
function oQueProva(registro: Registro | null) {
  if (!registro) return null
  const ronda = 'iniciadaEm' in registro
  const em = ronda ? registro.iniciadaEm : registro.data
  if (diaNoFuso(em) >= hoje() || (ronda ? registro.autenticacao !== 'facial' : registro.desconsiderada)) return null
  const onde = (ronda ? registro.postoId : postoDaBatida(registro)) ?? null
  return { em, onde, tipo: ronda ? 'ronda' : (registro.tipo ?? null) }
}

/**
 * A batida, ou a ronda, que um aparelho sem sinal guardou dias, ou o DP digitou, a que ele desconsidera, e a que passa a dizer o posto. As
 * importadas acertam-nos com o lote.
 */
export default gatilho<Registro>({
  colecao: ['pontos', 'rondas_execucoes'],
  quando: ({ antes, depois }) => !iguais(oQueProva(antes), oQueProva(depois)),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { funcionarioId } = (depois ?? antes)!
    const dias = new Set([antes, depois].flatMap(registro => diaNoFuso(oQueProva(registro)?.em) || []))
    // O turno da noite é do dia em que começa.
    for (const dia of dias)
      await acertarAlarmesDe(banco, raiz, funcionarioId, { de: somarDias(dia, -1), ate: somarDias(dia, 1) }, em)
  },
})
