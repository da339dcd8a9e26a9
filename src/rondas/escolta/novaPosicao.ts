import type { OndeEsta } from '@/data/mapa/lugar'
import { distanciaEmMetros, type Posicao } from '@/data/mapa/posicao'
import { podeTerIdo } from '@/data/mapa/rastro'
import { corredorVigiado, distanciaDaRota, julgarCorredor } from './rota'
import type { Escolta, PontoDaEscolta } from './tipos'

const OUTRO_TELEFONE_DEPOIS_DE_MS = 2 * 60_000
/** Entre duas leituras mais afastadas, a estrada pode ter ido por outro lado. */
const TRECHO_SEGUIDO_MS = 2 * 60_000

export type LeituraDaGuarnicao = Posicao & {
  uid: string
  /** Quando chegou, pela hora do servidor. */
  em: string
  /** Quando o telefone a leu, pela hora dele. */
  lidaEm: string
  precisaoM: number
}

/** Falta a rede por um instante, e as de um minuto chegam juntas: entre duas do mesmo telefone vale a hora a que ele as leu. */
const comAHoraDoTelefone = <L extends LeituraDaGuarnicao>(leitura: L): L => ({ ...leitura, em: leitura.lidaEm })

/** O telefone fala de meio em meio minuto, e a viatura não para entre duas leituras: vale também o caminho entre elas. */
function passouPor(
  { lat, lng, raioM }: PontoDaEscolta,
  atual: Escolta['ultimaPosicao'],
  lida: LeituraDaGuarnicao,
): boolean {
  // Uma leitura de antena, com quilômetros de erro, não prova que se passou ali.
  if (lat === null || lng === null || lida.precisaoM > raioM) return false
  if (distanciaEmMetros(lida, { lat, lng }) <= raioM) return true
  const seguiu =
    atual?.uid === lida.uid &&
    atual.precisaoM <= raioM &&
    Date.parse(lida.em) - Date.parse(atual.em) <= TRECHO_SEGUIDO_MS &&
    podeTerIdo(atual, lida)
  if (!seguiu) return false
  const trecho = [atual, lida].map((ponta): [number, number] => [ponta.lat, ponta.lng])
  return distanciaDaRota({ lat, lng }, trecho)! <= raioM
}

/**
 * O que uma leitura muda na missão; nulo quando não muda nada. Segue-se um telefone de cada vez: com o de cada viatura, a
 * posição pularia de uma para a outra. Cala-se um, vale o próximo que falar.
 */
export function novaPosicao(
  { status, ultimaPosicao: atual, rota, config, pontos, pontosCumpridos }: Escolta,
  lida: LeituraDaGuarnicao,
): Pick<Escolta, 'ultimaPosicao' | 'pontosCumpridos'> | null {
  const { uid, lat, lng, em, lidaEm, precisaoM } = lida
  if (atual) {
    const passouMs = Date.parse(em) - Date.parse(atual.em)
    if (!(passouMs > 0) || (atual.uid !== uid && passouMs < OUTRO_TELEFONE_DEPOIS_DE_MS)) return null
  }
  const distRotaM = corredorVigiado(rota) ? distanciaDaRota({ lat, lng }, rota.pontos) : null
  const doMesmo = atual?.uid === uid
  const [de, ate] = doMesmo ? [comAHoraDoTelefone(atual), comAHoraDoTelefone(lida)] : [atual, lida]
  const saltou = !!de && !podeTerIdo(de, ate)
  let onde: OndeEsta = 'aqui'
  if (distRotaM !== null) onde = saltou ? 'duvida' : julgarCorredor(distRotaM, config.corredorM, precisaoM)
  // Depois da entrega, é a equipe que volta, e não a carga que passa.
  const chegou = status === 'em_rota' ? pontos.filter(ponto => passouPor(ponto, de, ate)) : []
  return {
    ultimaPosicao: {
      uid,
      lat,
      lng,
      em,
      lidaEm,
      precisaoM,
      distRotaM,
      // A leitura que não sabe dizer, ou aonde não se chegava a tempo, não tira a viatura da rota nem a traz de volta: a
      // seguinte abriria outro alerta do mesmo desvio.
      foraCorredor: onde === 'longe' || (onde === 'duvida' && !!atual?.foraCorredor),
    },
    pontosCumpridos: [...new Set([...pontosCumpridos, ...chegou.map(({ id }) => id)])],
  }
}
