import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { chegouTarde } from '@/data/offline/horaDoAparelho'
import type { Ponto } from '@/ponto/tipos'
import type { RondaComecada } from '../../valendo/presenca'
import { acertarDiasSemResposta, acertarExtrasDe } from './acertarExtra'
import { levarAoPostoNovo } from './levarAoPostoNovo'

type Registro = Ponto | RondaComecada

const quandoFoi = (registro: Registro): string => ('iniciadaEm' in registro ? registro.iniciadaEm : registro.data)

/** Nulo, se não prova que alguém veio. */
function oQueProva(registro: Registro | null) {
  if (!registro || ('iniciadaEm' in registro && registro.autenticacao !== 'facial')) return null
  const { funcionarioId, postoId = null } = registro
  const daBatida = 'iniciadaEm' in registro ? [] : [registro.tipo ?? null, !!registro.desconsiderada]
  return [funcionarioId, quandoFoi(registro), postoId, ...daBatida]
}

/** As outras que chegam dos aparelhos, e as importadas, vê-as uma rotina, que só olha para a última semana: são aos milhares. */
const ninguemMaisVe = (nova: Registro | null): boolean =>
  !!nova &&
  ('iniciadaEm' in nova ? chegouTarde(nova.iniciadaEm, Date.now()) : nova.metodo === 'manual' || !!nova.chegouTarde)

/**
 * A batida que o DP desconsidera, muda ou apaga deixa de provar que a pessoa veio; a que ele digita, ou que um telefone só entrega dias
 * depois, como uma ronda, passa a prová-lo.
 */
export default gatilho<Registro>({
  colecao: ['pontos', 'rondas_execucoes'],
  quando: ({ antes, depois }) => (!!antes || ninguemMaisVe(depois)) && !iguais(oQueProva(antes), oQueProva(depois)),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    for (const registro of [antes, depois]) {
      const dia = registro?.funcionarioId && diaNoFuso(quandoFoi(registro))
      // O turno da noite é do dia em que começa.
      const dias = dia && { de: somarDias(dia, -1), ate: somarDias(dia, 1) }
      if (!dias) continue
      await levarAoPostoNovo(banco, ambiente, registro.funcionarioId, dias)
      await acertarExtrasDe(banco, ambiente, { funcionarioId: registro.funcionarioId }, dias, em)
      await acertarDiasSemResposta(banco, ambiente, dias, em, [registro.funcionarioId])
    }
  },
})
