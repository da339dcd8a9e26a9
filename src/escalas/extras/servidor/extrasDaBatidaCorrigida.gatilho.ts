import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { ehEntrada } from '@/ponto/frequencia/tiposDeBatida'
import type { Ponto } from '@/ponto/tipos'
import { acertarDiasSemResposta, acertarExtrasDe } from './acertarExtra'

/** Nulo, se não diz que alguém chegou. */
const oQueProva = (batida: Ponto | null) =>
  batida && (!batida.tipo || ehEntrada(batida.tipo) || batida.cobertura)
    ? [batida.funcionarioId, batida.data, !!batida.desconsiderada, batida.postoId ?? null]
    : null

/**
 * A batida que o DP desconsidera, muda ou apaga deixa de provar que a pessoa veio; a que ele digita, ou que um telefone só entrega dias
 * depois, passa a prová-lo.
 */
export default gatilho<Ponto>({
  colecao: 'pontos',
  // As outras que chegam dos aparelhos, e as importadas, vê-as uma rotina, que só olha para a última semana: são aos milhares.
  quando: ({ antes, depois }) =>
    (!!antes || depois?.metodo === 'manual' || !!depois?.chegouTarde) &&
    !iguais(oQueProva(antes as Ponto | null), oQueProva(depois as Ponto | null)),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    for (const batida of [antes, depois]) {
      const dia = batida?.funcionarioId && diaNoFuso(batida.data)
      // O turno da noite é do dia em que começa.
      const dias = dia && { de: somarDias(dia, -1), ate: somarDias(dia, 1) }
      if (!dias) continue
      await acertarExtrasDe(banco, ambiente, { funcionarioId: batida.funcionarioId }, dias, em)
      await acertarDiasSemResposta(banco, ambiente, dias, em, [batida.funcionarioId])
    }
  },
})
