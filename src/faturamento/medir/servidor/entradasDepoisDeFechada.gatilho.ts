/*
 * Notes on closed measurements which entries changed at the clock afterwards, by post and day,
 * without touching the closed values. quando lets through changes that reach a past month, and
 * executar finds that month's closed measurements with the post and writes the note. Both first
 * reduce the punch to its post, day and instant.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { abrirMesaDoServidor, gravarComData } from '@/data/servidor/mesa'
import { diaDaBatida, instanteDaBatida, postoDaBatida } from '@/ponto/frequencia/turnosDeBatidas'
import type { Ponto } from '@/ponto/tipos'
import { entradaQueConta } from '../compararComPonto'
import type { Medicao } from '../tipos'

/** Chegam para se saber o que conferir; uma importação de milhares não enche a medição. */
const MAXIMO_DE_ENTRADAS = 40

const entradaNoPosto = (ponto: Ponto | null | undefined) => {
  const postoId = ponto && entradaQueConta(ponto) && postoDaBatida(ponto)
  return postoId ? { postoId, dia: diaDaBatida(ponto), ms: instanteDaBatida(ponto) } : null
}

/** A medição fechada já não muda com o ponto: fica escrito nela o que mudou depois. */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando({ antes, depois }) {
    const [era, agora] = [entradaNoPosto(antes), entradaNoPosto(depois)]
    // Changing anything but the post or the instant is ignored. So is a punch that counted neither
    // before nor after, as both sides are then undefined.
    if (era?.postoId === agora?.postoId && era?.ms === agora?.ms) return false
    // A do mês que corre ainda se vai medir.
    const mes = hoje().slice(0, 7)
    return [era, agora].some(entrada => !!entrada?.dia && entrada.dia.slice(0, 7) < mes)
  },
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const instante = em.toISOString()
    // A punch moved from one post to another alters the count of both, so the old and the new
    // place are each noted.
    for (const entrada of [entradaNoPosto(antes), entradaNoPosto(depois)]) {
      if (!entrada) continue
      const { postoId, dia } = entrada
      const doMes = await banco.buscar<Medicao>(`orgs/${ambiente}/medicoes`, {
        filtros: [['competencia', '==', dia.slice(0, 7)]],
      })
      const fechadas = doMes.filter(({ valores, postos }) => valores && postos.some(um => um.postoId === postoId))
      for (const { id } of fechadas)
        await banco.transacao(async t => {
          const mesa = abrirMesaDoServidor(t, ambiente)
          // Read again inside the transaction: since the search it may have been reopened, closed
          // again or noted by another punch.
          const medicao = await t.ler<Medicao>(`${mesa.raiz}/medicoes/${id}`)
          const { valores, entradasDepois = [] } = medicao ?? {}
          if (!medicao || !valores || valores.fechadaEm > instante) return
          // Notes from before the latest closing are dropped here, since that closing already
          // counted them.
          const porContar = entradasDepois.filter(um => um.em > valores.fechadaEm)
          const jaEsta = porContar.some(um => um.postoId === postoId && um.dia === dia)
          if (jaEsta || porContar.length >= MAXIMO_DE_ENTRADAS) return
          const comEsta = { ...medicao, entradasDepois: [...porContar, { postoId, dia, em: instante }] }
          gravarComData(mesa, 'medicoes', medicao, comEsta)
        })
    }
  },
})
