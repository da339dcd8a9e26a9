import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { abrirMesaDoServidor, gravarComData } from '@/data/servidor/mesa'
import { diaDaBatida, instanteDaBatida, MS_POR_MINUTO, postoDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import type { Posto } from '@/escalas/tipos'
import type { Ponto } from '@/ponto/tipos'
import { entradaQueConta, TOLERANCIA_PADRAO } from '../compararComPonto'
import { contadoEm, entradasPorContar } from '../entradasDepois'
import type { EntradaDepois, Medicao } from '../tipos'

/** Chegam para se saber o que conferir; uma importação de milhares não enche a medição. */
const MAXIMO_DE_ENTRADAS = 40

const entradaNoPosto = (ponto: Ponto | null | undefined) => {
  const postoId = ponto && entradaQueConta(ponto) && postoDaBatida(ponto)
  return postoId ? { postoId, dia: diaDaBatida(ponto), ms: instanteDaBatida(ponto) } : null
}

/** Um dia de cada mês em que pode contar: quem entra à meia-noite do dia 1º bate na véspera. */
function diasDosTurnos(ms: number): Dia[] {
  const { toleranciaAntesMin, toleranciaDepoisMin } = TOLERANCIA_PADRAO
  const [de, ate] = [-toleranciaDepoisMin, toleranciaAntesMin].map(min => diaNoFuso(ms + min * MS_POR_MINUTO))
  return de!.slice(0, 7) === ate!.slice(0, 7) ? [de!] : [de!, ate!]
}

/** Nula quando já a contou, ou já se sabe que aquele dia mudou. */
function comAEntrada(medicao: Medicao, nova: EntradaDepois): Medicao | null {
  const contado = contadoEm(medicao, nova.postoId)
  if (!contado || contado > nova.em) return null
  const porContar = entradasPorContar(medicao)
  const jaEsta = porContar.some(({ postoId, dia }) => postoId === nova.postoId && dia === nova.dia)
  return jaEsta || porContar.length >= MAXIMO_DE_ENTRADAS ? null : { ...medicao, entradasDepois: [...porContar, nova] }
}

/** Os turnos contados já não mudam com o ponto: fica escrito na medição o que mudou depois. */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando({ antes, depois }) {
    const [era, agora] = [entradaNoPosto(antes), entradaNoPosto(depois)]
    if (era?.postoId === agora?.postoId && era?.ms === agora?.ms) return false
    // As que se batem a cada hora são de turnos que ninguém contou ainda.
    const dia = hoje()
    return [era, agora].some(entrada => !!entrada && entrada.dia < dia)
  },
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const instante = em.toISOString()

    for (const entrada of [entradaNoPosto(antes), entradaNoPosto(depois)]) {
      if (!entrada) continue
      const { postoId, dia, ms } = entrada
      const posto = await banco.ler<Posto>(`${raiz}/postos/${postoId}`)
      for (const doTurno of diasDosTurnos(ms)) {
        const clienteId = posto && naData(posto, doTurno).clienteId
        if (!clienteId) continue
        // Pelo cliente: milhares de batidas de um tablet não leem cada uma todas as medições do mês.
        const medicoes = await banco.buscar<Medicao>(`${raiz}/medicoes`, {
          filtros: [
            ['competencia', '==', doTurno.slice(0, 7)],
            ['clienteId', '==', clienteId],
          ],
        })
        const nova = { postoId, dia, em: instante }
        for (const { id } of medicoes.filter(medicao => comAEntrada(medicao, nova)))
          await banco.transacao(async t => {
            const medicao = await t.ler<Medicao>(`${raiz}/medicoes/${id}`)
            const fica = medicao && comAEntrada(medicao, nova)
            if (fica) gravarComData(abrirMesaDoServidor(t, ambiente), 'medicoes', medicao, fica)
          })
      }
    }
  },
})
