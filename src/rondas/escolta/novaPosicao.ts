import { distanciaEmMetros, type Posicao } from '@/data/mapa/posicao'
import { corredorVigiado, distanciaDaRota, julgarCorredor } from './rota'
import type { Escolta } from './tipos'

const OUTRO_TELEFONE_DEPOIS_DE_MS = 2 * 60_000

export type LeituraDaGuarnicao = Posicao & { uid: string; em: string; precisaoM: number }

/**
 * O que uma leitura muda na missão; nulo quando não muda nada. Segue-se um telefone de cada vez: com o de cada viatura, a
 * posição pularia de uma para a outra. Cala-se um, vale o próximo que falar.
 */
export function novaPosicao(
  { status, ultimaPosicao: atual, rota, config, pontos, pontosCumpridos }: Escolta,
  { uid, lat, lng, em, precisaoM }: LeituraDaGuarnicao,
): Pick<Escolta, 'ultimaPosicao' | 'pontosCumpridos'> | null {
  if (atual) {
    const passouMs = Date.parse(em) - Date.parse(atual.em)
    if (!(passouMs > 0) || (atual.uid !== uid && passouMs < OUTRO_TELEFONE_DEPOIS_DE_MS)) return null
  }
  const distRotaM = corredorVigiado(rota) ? distanciaDaRota({ lat, lng }, rota.pontos) : null
  const onde = distRotaM === null ? 'aqui' : julgarCorredor(distRotaM, config.corredorM, precisaoM)
  const chegou = pontos.filter(
    ponto =>
      // Depois da entrega, é a equipe que volta, e não a carga que passa.
      status === 'em_rota' &&
      !pontosCumpridos.includes(ponto.id) &&
      // Uma leitura de antena, com quilômetros de erro, não prova que se passou ali.
      precisaoM <= ponto.raioM &&
      ponto.lat !== null &&
      ponto.lng !== null &&
      distanciaEmMetros({ lat, lng }, { lat: ponto.lat, lng: ponto.lng }) <= ponto.raioM,
  )
  return {
    ultimaPosicao: {
      uid,
      lat,
      lng,
      em,
      precisaoM,
      distRotaM,
      // A leitura que não sabe dizer não traz a viatura de volta: a seguinte abriria outro alerta do mesmo desvio.
      foraCorredor: onde === 'longe' || (onde === 'duvida' && !!atual?.foraCorredor),
    },
    pontosCumpridos: [...pontosCumpridos, ...chegou.map(({ id }) => id)],
  }
}
