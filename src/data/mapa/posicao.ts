import { paraMs } from '../calendario/fuso'
import { arredondarGraus } from '../endereco/endereco'

export type Posicao = { lat: number; lng: number }
export type PosicaoDoAparelho = Posicao & { precisaoM: number }

export type LeituraDePosicao = Posicao & {
  em?: string
  precisaoM?: number | null
  velocidadeMs?: number | null
}

export type PosicaoSuavizada = Posicao & {
  em: string
  precisaoM: number | null
  /** Quantas leituras a posição média representa. */
  peso: number
  parado?: boolean
  paradoDesde?: string
  foraSeguidas?: number
  leitura?: Posicao & { precisaoM: number | null }
}

const VALIDADE_DO_GPS_MS = 60_000
const RAIO_DA_TERRA_M = 6_371_000

// A partir de 2 m/s a pessoa já não anda devagar ao redor do posto: a média só atrasaria o desenho.
const CORTE_DE_VELOCIDADE_MS = 2
const PRECISAO_RUIM_M = 60
const PERTO_M = 50
const PESO_MAXIMO = 20
const PRECISAO_PADRAO_M = 20
const DESLOCAMENTO_MINIMO_M = 2
const FORA_PARA_MOVER = 2

/** Até onde uma leitura ainda confirma a posição: o erro do próprio GPS, com um mínimo e um teto. */
export const raioDeAceitacao = (precisaoM: number | null | undefined): number =>
  Math.min(Math.max(precisaoM ?? PRECISAO_PADRAO_M, 12), 40)

/** Rápida demais para ser o GPS a tremer. */
export const emVelocidade = ({ velocidadeMs }: LeituraDePosicao): boolean =>
  (velocidadeMs ?? 0) >= CORTE_DE_VELOCIDADE_MS

/** Diz por alto onde a pessoa está, mas não prova que ela andou. */
export const imprecisa = ({ precisaoM }: LeituraDePosicao): boolean => (precisaoM ?? 0) > PRECISAO_RUIM_M

/** Uma leitura do aparelho, ou nulo quando não há GPS, permissão ou resposta a tempo. */
export const posicaoAtual = (esperaMs = 8000): Promise<PosicaoDoAparelho | null> =>
  new Promise(resolver => {
    if (typeof navigator === 'undefined' || !navigator.geolocation) {
      resolver(null)
      return
    }
    const relogio = setTimeout(resolver, esperaMs, null)
    const responder = (posicao: PosicaoDoAparelho | null) => {
      clearTimeout(relogio)
      resolver(posicao)
    }
    navigator.geolocation.getCurrentPosition(
      ({ coords }) =>
        responder({
          lat: coords.latitude,
          lng: coords.longitude,
          precisaoM: Math.round(coords.accuracy || 0),
        }),
      () => responder(null),
      { enableHighAccuracy: true, timeout: esperaMs, maximumAge: VALIDADE_DO_GPS_MS },
    )
  })

export function distanciaEmMetros(a: Posicao, b: Posicao): number {
  const rad = (graus: number) => (graus * Math.PI) / 180
  const seno = (de: number, ate: number) => Math.sin(rad(ate - de) / 2) ** 2
  const h = seno(a.lat, b.lat) + Math.cos(rad(a.lat)) * Math.cos(rad(b.lat)) * seno(a.lng, b.lng)
  return 2 * RAIO_DA_TERRA_M * Math.asin(Math.min(1, Math.sqrt(h)))
}

/** Um GPS sem sinal costuma responder 0,0. */
export const posicaoValida = <P extends Posicao>(posicao: P | null | undefined): posicao is P =>
  Boolean(posicao) &&
  Number.isFinite(posicao?.lat) &&
  Number.isFinite(posicao?.lng) &&
  !(posicao?.lat === 0 && posicao.lng === 0) &&
  Math.abs(posicao?.lat ?? 0) <= 90 &&
  Math.abs(posicao?.lng ?? 0) <= 180

export const pontoArredondado = ({ lat, lng }: Posicao): Posicao => ({
  lat: arredondarGraus(lat),
  lng: arredondarGraus(lng),
})

const arredondar = (metros: number | null | undefined) => (typeof metros === 'number' ? Math.round(metros) : null)

/** Junta uma leitura à posição: parado, o ponto assenta na média; andando, segue o GPS. */
export function suavizarPosicao(
  anterior: PosicaoSuavizada | null | undefined,
  leitura: LeituraDePosicao,
): PosicaoSuavizada | null {
  const conhecida = posicaoValida(anterior) ? anterior : null
  const em = leitura.em || conhecida?.em || ''
  if (!posicaoValida(leitura)) return conhecida && { ...conhecida, em }

  const { lat, lng } = leitura
  const precisao = typeof leitura.precisaoM === 'number' ? leitura.precisaoM : null
  const bruta = { lat, lng, precisaoM: arredondar(precisao) }
  const recomecar = (): PosicaoSuavizada => ({ ...bruta, em, parado: false, peso: 1, foraSeguidas: 0, leitura: bruta })
  if (!conhecida || emVelocidade(leitura)) return recomecar()

  const raio = raioDeAceitacao(precisao)
  const distancia = distanciaEmMetros(conhecida, leitura)
  const precisaoM = bruta.precisaoM ?? conhecida.precisaoM
  if (imprecisa(leitura) && distancia <= 2 * PERTO_M) {
    return { ...conhecida, em, precisaoM, leitura: bruta }
  }
  if (distancia > 2 * raio) return recomecar()
  if (distancia > raio) {
    const foraSeguidas = (conhecida.foraSeguidas ?? 0) + 1
    return foraSeguidas >= FORA_PARA_MOVER ? recomecar() : { ...conhecida, em, precisaoM, foraSeguidas, leitura: bruta }
  }

  const peso = Math.min(Math.max(conhecida.peso || 1, 1), PESO_MAXIMO)
  const precisaoDeAntes = Math.max(5, conhecida.precisaoM ?? PRECISAO_PADRAO_M)
  // Uma leitura duas vezes mais precisa pesa quatro vezes mais.
  const pesoDaLeitura = precisao ? Math.min(Math.max((precisaoDeAntes / Math.max(5, precisao)) ** 2, 0.25), 4) : 1
  const media = (a: number, b: number) => (a * peso + b * pesoDaLeitura) / (peso + pesoDaLeitura)
  const ponto = { lat: media(conhecida.lat, lat), lng: media(conhecida.lng, lng) }
  const andou = distanciaEmMetros(conhecida, ponto) >= DESLOCAMENTO_MINIMO_M
  return {
    ...(andou ? ponto : { lat: conhecida.lat, lng: conhecida.lng }),
    em,
    precisaoM,
    parado: true,
    paradoDesde: (conhecida.parado && conhecida.paradoDesde) || conhecida.em,
    peso: Math.min(PESO_MAXIMO, peso + 1),
    foraSeguidas: 0,
    leitura: bruta,
  }
}

/** A posição do marcador depois da notícia que chegou; uma que já vem suavizada é usada como está. */
export function juntarLeitura(
  anterior: PosicaoSuavizada | null | undefined,
  noticia: (LeituraDePosicao & Partial<PosicaoSuavizada>) | null | undefined,
): PosicaoSuavizada | null {
  const conhecida = posicaoValida(anterior) ? anterior : null
  if (!posicaoValida(noticia)) return conhecida
  const em = noticia.em || conhecida?.em || ''
  if (typeof noticia.peso !== 'number') return suavizarPosicao(conhecida, { ...noticia, em })
  return {
    lat: noticia.lat,
    lng: noticia.lng,
    em,
    precisaoM: arredondar(noticia.precisaoM),
    parado: noticia.parado === true,
    ...(noticia.paradoDesde && { paradoDesde: noticia.paradoDesde }),
    peso: noticia.peso,
  }
}

export function minutosEntre(de: unknown, ate: unknown): number {
  const inicio = paraMs(de)
  const fim = paraMs(ate)
  return inicio === null || fim === null ? 0 : Math.max(0, Math.round((fim - inicio) / 60_000))
}

/** Há quanto tempo a pessoa não saía do lugar, na última vez que o telefone falou. */
export const minutosParadoDaPosicao = ({
  parado,
  paradoDesde,
  em,
}: Pick<Partial<PosicaoSuavizada>, 'parado' | 'paradoDesde' | 'em'>): number =>
  parado && paradoDesde ? minutosEntre(paradoDesde, em) : 0
