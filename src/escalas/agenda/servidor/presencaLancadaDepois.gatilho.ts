import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Lotacao } from '../../tipos'
import { acertarAlarmesDe } from './acertarAlarmes'

type Registro = AjusteDeFrequencia | Lotacao | null

/** O que o DP disse dos dias, sem batidas. */
function lancados(registro: Registro) {
  if (!registro) return []
  if ('status' in registro && 'data' in registro)
    return [{ de: registro.data, ate: registro.data, como: registro.status }]
  const { registroExterno = [] } = registro as Lotacao
  return registroExterno.map(({ inicio, fim }) => ({ de: inicio, ate: fim, como: 'externo' }))
}

function oQueMudou(antes: Registro, depois: Registro) {
  const [eram, sao] = [lancados(antes), lancados(depois)]
  const soEm = (uns: typeof eram, outros: typeof eram) => uns.filter(um => !outros.some(outro => iguais(um, outro)))
  return [...soEm(eram, sao), ...soEm(sao, eram)]
}

/** A folha de papel dos dias em que o relógio parou digita-se na semana seguinte, e o alarme já não olha para eles. */
export default gatilho<AjusteDeFrequencia | Lotacao>({
  colecao: ['frequencia_ajustes', 'escalas'],
  quando: ({ antes, depois }) => oQueMudou(antes, depois).length > 0,
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const { funcionarioId } = (depois ?? antes)!
    for (const { de, ate } of oQueMudou(antes, depois))
      await acertarAlarmesDe(banco, `orgs/${ambiente}`, funcionarioId, { de, ate }, em)
  },
})
