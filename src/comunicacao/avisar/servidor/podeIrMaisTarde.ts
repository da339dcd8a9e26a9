import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import { LIMITE_DO_DIA } from '../classificarFalhaDeEmail'

/** Pelo motivo de uma carta não ter saído: agora não sairia nenhuma outra da empresa. Quem manda muitas para aqui. */
export const nenhumaSaiAgora = (motivo: string | undefined): boolean =>
  motivo === MOTIVOS_DO_CORREIO['sem-resposta'] || motivo === LIMITE_DO_DIA

/** Pelo motivo de uma carta não ter saído: repetida mais tarde, tal como está, ela ainda pode sair. */
export const podeIrMaisTarde = (motivo: string | undefined): boolean =>
  nenhumaSaiAgora(motivo) || motivo === MOTIVOS_DO_CORREIO.adiada

/** Depois disto, um servidor de e-mail que não responde está mal configurado, e o que ainda adia a carta nunca a aceitará. */
const ESPERA_PELO_CORREIO_MS = 3 * 86_400_000

/** O que causou a carta foi há pouco: vale a pena esperar que ela possa sair. */
export const aindaEsperaPelaCarta = (desde: Date | string | null | undefined): boolean =>
  Date.now() - +new Date(desde ?? '') < ESPERA_PELO_CORREIO_MS

/** No fim de um gatilho, que se repete se lança: a carta que pode ir mais tarde ainda sai. */
export function repetirSePodeIrMaisTarde(motivo: string | undefined, desde: Date): void {
  if (podeIrMaisTarde(motivo) && aindaEsperaPelaCarta(desde)) throw new Error(`A carta ainda não saiu: ${motivo}.`)
}
