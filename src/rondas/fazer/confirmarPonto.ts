/*
 * Decides whether a position, a QR or a tag confirms a point, and builds the passage to record.
 * Position can confirm several points at once and simply returns nothing when none fits; QR and
 * tag deal with one point and answer with a Confirmacao, which holds either the reason for refusal
 * or the passage. Nothing is saved here: the caller supplies the points already done and the time,
 * and must store the result.
 */
import { distanciaEmMetros, type PosicaoDoAparelho } from '@/data/mapa/posicao'
import type { PassagemRonda, PontoDeRonda } from '../tipos'

/**
 * Written into the printed codes: changing it makes every QR already on a wall unreadable to
 * lerQrDoPonto.
 */
const COMECO_DO_QR = 'ZOLT-RONDA'

/** O que diz a etiqueta impressa de um ponto. */
export const textoDoQrDoPonto = (rondaId: string, pontoId: string): string => [COMECO_DO_QR, rondaId, pontoId].join('|')

/** Nulo para qualquer outro código. */
export function lerQrDoPonto(texto: string): { rondaId: string; pontoId: string } | null {
  // Exactly three parts are accepted; a fourth lands in resto and makes the result null.
  const [comeco, rondaId, pontoId, ...resto] = texto.split('|')
  return comeco === COMECO_DO_QR && rondaId !== undefined && pontoId !== undefined && !resto.length
    ? { rondaId, pontoId }
    : null
}

const ehDeEtiqueta = ({ confirmacao }: Pick<PontoDeRonda, 'confirmacao'>): boolean => confirmacao === 'nfc'

/** Aqui ainda não se pregou a etiqueta: o ponto se confirma pelo QR e por uma foto. */
export const semEtiquetaCadastrada = (ponto: Pick<PontoDeRonda, 'confirmacao' | 'nfc'>): boolean =>
  ehDeEtiqueta(ponto) && !ponto.nfc

/**
 * A point without confirmacao counts as GPS.
 */
export const aceitaGps = ({ confirmacao = 'gps' }: Pick<PontoDeRonda, 'confirmacao'>): boolean => confirmacao === 'gps'

/** O QR vale em todo ponto, menos no que tem etiqueta e um telefone que a lê. */
function aceitaQr(
  ponto: Pick<PontoDeRonda, 'nome' | 'confirmacao' | 'nfc'>,
  leEtiquetas: boolean,
): { recusa: string } | { recusa: null; semEtiqueta: boolean } {
  // All three are needed. If the tag is not registered or the phone can't read it, the QR is
  // accepted and the passage is marked semEtiqueta.
  if (ehDeEtiqueta(ponto) && ponto.nfc && leEtiquetas)
    return { recusa: `"${ponto.nome}" se confirma pela etiqueta: encoste o celular nela.` }
  return { recusa: null, semEtiqueta: ehDeEtiqueta(ponto) }
}

/**
 * Keeps the letters A to F too, as the number is hexadecimal: "04:a2" and "04A2" both become
 * "04A2".
 */
const soOsDigitos = (identificador: string): string => identificador.replace(/[^0-9a-f]/gi, '').toUpperCase()

/** Cada telefone escreve o número da etiqueta ao seu jeito: "04:a2:…", "04A2…". */
const pontoDaEtiqueta = <P extends Pick<PontoDeRonda, 'nfc'>>(
  pontos: readonly P[],
  identificador: string,
): P | undefined => pontos.find(({ nfc }) => nfc && soOsDigitos(nfc) === soOsDigitos(identificador))

/**
 * "04:a2:3b:9c" gives "3B9C"; null if no digit is left.
 */
const finalDaEtiqueta = (identificador: string): string | null => soOsDigitos(identificador).slice(-4) || null

/** Pior do que isto, a posição não diz em que ponto a pessoa está. */
export const PRECISAO_MAXIMA_M = 50
/** O erro que o telefone diz quase não alarga o ponto: somado inteiro, o condomínio todo se confirmaria da cadeira da portaria. */
const PRECISAO_QUE_SOMA_M = 5
/**
 * The QR gets more slack than the position: with a 30 m radius and a 400 m error it is accepted up
 * to 30 + 250 + 50 = 330 m, while passagensPelaPosicao would discard that reading.
 */
const PRECISAO_QUE_SOMA_NO_QR_M = 250
const FOLGA_DO_QR_M = 50

export const ehImprecisa = ({ precisaoM }: PosicaoDoAparelho): boolean => precisaoM > PRECISAO_MAXIMA_M

/** Os pontos por onde se passou, pela posição. */
export function passagensPelaPosicao(
  pontos: readonly PontoDeRonda[],
  feitos: ReadonlySet<string>,
  posicao: PosicaoDoAparelho,
  em: string,
): PassagemRonda[] {
  if (ehImprecisa(posicao)) return []
  const { lat, lng, precisaoM } = posicao
  // With a 20 m radius and a 12 m error the limit is 25 m, as only 5 of the 12 count. Where areas
  // overlap, one reading confirms more than one point. The distance is rounded only when recorded,
  // after the comparison.
  return pontos
    .filter(ponto => !feitos.has(ponto.id) && aceitaGps(ponto))
    .map(ponto => ({ ponto, distancia: distanciaEmMetros(ponto, posicao) }))
    .filter(({ ponto, distancia }) => distancia <= ponto.raioM + Math.min(precisaoM, PRECISAO_QUE_SOMA_M))
    .map(({ ponto: { id, nome }, distancia }) => ({
      checkpointId: id,
      nome,
      em,
      lat,
      lng,
      distanciaM: Math.round(distancia),
    }))
}

/**
 * Expects whole metres: 850 gives "850 m", 1240 gives "1.2 km".
 */
const metros = (distancia: number): string =>
  distancia < 1_000 ? `${distancia} m` : `${(distancia / 1_000).toFixed(1)} km`

interface QrLido {
  texto: string
  rondaId: string
  pontos: readonly PontoDeRonda[]
  feitos: ReadonlySet<string>
  posicao: PosicaoDoAparelho | null
  leEtiquetas: boolean
  em: string
}

/**
 * Check recusa against null before reading passagem. jaFeito sets a repeated reading apart from a
 * real refusal.
 */
export type Confirmacao = { recusa: string; jaFeito?: true } | { recusa: null; passagem: PassagemRonda }

export function passagemPeloQr({ texto, rondaId, pontos, feitos, posicao, leEtiquetas, em }: QrLido): Confirmacao {
  const lido = lerQrDoPonto(texto)
  if (!lido) return { recusa: 'QR inválido — não é um ponto de ronda.' }
  if (lido.rondaId !== rondaId) return { recusa: 'Este QR é de OUTRA ronda.' }
  const ponto = pontos.find(({ id }) => id === lido.pontoId)
  if (!ponto) return { recusa: 'Ponto não encontrado neste roteiro.' }
  // Comes before the checks on means and distance, so a repeated reading is told as such even
  // without GPS.
  if (feitos.has(ponto.id)) return { recusa: `${ponto.nome} já está confirmado.`, jaFeito: true }
  const aceito = aceitaQr(ponto, leEtiquetas)
  if (aceito.recusa !== null) return { recusa: aceito.recusa }
  if (!posicao)
    return {
      recusa: 'Sem posição do GPS — o QR só confirma estando NO local. Ative a localização e tente de novo.',
    }
  const { lat, lng, precisaoM } = posicao
  // Rounded before the comparison, so the distance judged is the same one shown and recorded.
  const distanciaM = Math.round(distanciaEmMetros(ponto, posicao))
  if (distanciaM > ponto.raioM + Math.min(precisaoM, PRECISAO_QUE_SOMA_NO_QR_M) + FOLGA_DO_QR_M)
    return { recusa: `QR recusado: você está a ${metros(distanciaM)} de "${ponto.nome}" — precisa estar no local.` }
  return {
    recusa: null,
    passagem: {
      checkpointId: ponto.id,
      nome: ponto.nome,
      em,
      lat,
      lng,
      distanciaM,
      precisaoM,
      via: 'qr',
      ...(aceito.semEtiqueta && { semEtiqueta: true }),
    },
  }
}

interface EtiquetaLida extends Pick<QrLido, 'pontos' | 'feitos' | 'posicao' | 'em'> {
  identificador: string
}

export function passagemPelaEtiqueta({ identificador, pontos, feitos, posicao, em }: EtiquetaLida): Confirmacao {
  const ponto = pontoDaEtiqueta(pontos, identificador)
  if (!ponto) return { recusa: 'Esta etiqueta não é de nenhum ponto desta ronda.' }
  if (feitos.has(ponto.id)) return { recusa: `${ponto.nome} já está confirmado.`, jaFeito: true }
  if (!ehDeEtiqueta(ponto))
    return {
      recusa: `Esta etiqueta é de "${ponto.nome}", mas esse ponto não se confirma por etiqueta agora. Siga o que a tela pede e avise a central.`,
    }
  // A tag is accepted without GPS: the passage then takes the point's own coordinates, with
  // distanciaM null and no precisaoM to show that nothing was measured.
  const { lat, lng } = posicao ?? ponto
  return {
    recusa: null,
    passagem: {
      checkpointId: ponto.id,
      nome: ponto.nome,
      em,
      lat,
      lng,
      via: 'nfc',
      distanciaM: posicao && Math.round(distanciaEmMetros(ponto, posicao)),
      nfcFinal: finalDaEtiqueta(identificador),
      ...(posicao && { precisaoM: posicao.precisaoM }),
    },
  }
}
