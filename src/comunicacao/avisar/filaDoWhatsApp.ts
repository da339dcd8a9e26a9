import { podeSairAgora } from '../conversas/janelas'
import type { ItemDaFilaWhatsApp } from '../tipos'

const UM_MINUTO = 60_000

/** Quanto se espera depois de cada vez que a plataforma não recebeu; depois da última, desiste-se. */
const ESPERAS_MIN = [5, 15, 60, 180] as const

/** Depois disto, o aviso já não serve a quem o recebe. */
const VALIDADE_MIN = 24 * 60

type NaFila = Pick<ItemDaFilaWhatsApp, 'id' | 'estado' | 'envio' | 'criadoEm' | 'tentarEm'>

const naOrdem = (a: NaFila, b: NaFila): number =>
  a.criadoEm < b.criadoEm || (a.criadoEm === b.criadoEm && a.id < b.id) ? -1 : 1

export const ehUrgente = ({ envio }: Pick<ItemDaFilaWhatsApp, 'envio'>): boolean => envio === 'critica'

/**
 * O que uma pessoa recebe a seguir. Um de cada vez e na ordem: o que está saindo, ou espera para tentar de novo, segura os
 * que vieram depois. Só não segura ninguém o que ainda não está na hora dele; e o urgente não espera pelos outros.
 */
export function proximoDaFila<T extends NaFila>(dela: readonly T[], urgentes: boolean, agoraMs: number): T | null {
  const [primeiro] = dela
    .filter(item => ehUrgente(item) === urgentes && (item.estado === 'saindo' || podeSairAgora(item.envio, agoraMs)))
    .sort(naOrdem)
  const espera = !!primeiro?.tentarEm && Date.parse(primeiro.tentarEm) > agoraMs
  return primeiro?.estado === 'pendente' && !espera ? primeiro : null
}

/** Quando se tenta de novo; nulo quando já se tentou o bastante. */
export function proximaTentativa(tentativas: number, agoraMs: number): string | null {
  const espera = ESPERAS_MIN[tentativas - 1]
  return espera ? new Date(agoraMs + espera * UM_MINUTO).toISOString() : null
}

export const passouDaHora = (
  { criadoEm }: Pick<ItemDaFilaWhatsApp, 'criadoEm'>,
  agoraMs: number,
  validadeMin: number = VALIDADE_MIN,
): boolean => agoraMs - Date.parse(criadoEm) > validadeMin * UM_MINUTO
