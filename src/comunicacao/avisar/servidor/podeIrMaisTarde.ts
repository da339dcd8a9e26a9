import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import { AindaNao } from '@nuvem/servidor/funcoes/funcao'
import { LIMITE_DO_DIA, LIMITE_DO_PROVEDOR } from '../classificarFalhaDeEmail'

const soNaoCabeHoje = (motivo: string | undefined): boolean => motivo === LIMITE_DO_DIA || motivo === LIMITE_DO_PROVEDOR

/** Pelo motivo de uma carta não ter saído: agora não sairia nenhuma outra da empresa. Quem manda muitas para aqui. */
export const nenhumaSaiAgora = (motivo: string | undefined): boolean =>
  motivo === MOTIVOS_DO_CORREIO['sem-resposta'] || soNaoCabeHoje(motivo)

/** Pelo motivo de uma carta não ter saído: repetida mais tarde, tal como está, ela ainda pode sair. */
export const podeIrMaisTarde = (motivo: string | undefined): boolean =>
  nenhumaSaiAgora(motivo) || motivo === MOTIVOS_DO_CORREIO.adiada

/** Depois disto, um servidor de e-mail que não responde está mal configurado, e o que ainda adia a carta nunca a aceitará. */
const ESPERA_PELO_CORREIO_MS = 3 * 86_400_000

/**
 * Vale a pena esperar que a carta possa sair, desde que se causou. A que só não cabe no dia sai num dos seguintes: se acabasse por se
 * perder, bastava gastar os dias a uma pessoa para ela não saber que outro entra por si.
 */
export const aindaEsperaPelaCarta = (motivo: string | undefined, desde: Date | string | null | undefined): boolean =>
  soNaoCabeHoje(motivo) || (podeIrMaisTarde(motivo) && Date.now() - +new Date(desde ?? '') < ESPERA_PELO_CORREIO_MS)

/** No fim de um gatilho, que se repete se lança: a carta que pode ir mais tarde ainda sai. */
export function repetirSePodeIrMaisTarde(motivo: string | undefined, desde: Date): void {
  if (aindaEsperaPelaCarta(motivo, desde)) throw new AindaNao(`A carta ainda não saiu: ${motivo}.`)
}
