import { comoMapa } from '@nuvem/comum/valores'

/** O que um cliente ou um contrato combinou sobre datas: dias do mês, e o prazo que se dá para atestar. */
export interface CalendarioDeFaturamento {
  diaCorte?: number
  diaEnvio?: number
  prazoAtestoDias?: number
  diaLimiteNota?: number
  /** Como se conta o vencimento, quando não é um dia fixo. */
  condicao?: { tipo: string; [detalhe: string]: unknown }
}

export const DIAS_DO_CALENDARIO = ['diaCorte', 'diaEnvio', 'prazoAtestoDias', 'diaLimiteNota'] as const

export type DiaDoCalendario = (typeof DIAS_DO_CALENDARIO)[number]

export interface PreferenciaDeCobranca {
  agrupar: 'separado' | 'juntar' | 'herdar' | null
  /** Outro cliente, que paga por este. */
  pagadorClienteId: string | null
  reguaPerfilId: string | null
  cobrador: { uid: string; nome: string } | null
}

const ehDia = (valor: unknown): valor is number => Number.isInteger(valor) && Number(valor) >= 1 && Number(valor) <= 31

export function lerCalendarioDeFaturamento(registro: { calendarioFaturamento?: unknown }): CalendarioDeFaturamento {
  const guardado = comoMapa(registro.calendarioFaturamento)
  const dias = DIAS_DO_CALENDARIO.filter(campo => ehDia(guardado[campo])).map(campo => [campo, guardado[campo]])
  const condicao = comoMapa(guardado.condicao)
  const { tipo } = condicao
  return { ...Object.fromEntries(dias), ...(typeof tipo === 'string' && tipo && { condicao: { ...condicao, tipo } }) }
}

const seTiverAlgo = <T extends object>(registro: T): T | null => (Object.keys(registro).length ? registro : null)

/** Como se guarda; nulo quando nada foi combinado. */
export const calendarioParaGravar = (registro: { calendarioFaturamento?: unknown }): CalendarioDeFaturamento | null =>
  seTiverAlgo(lerCalendarioDeFaturamento(registro))

const idOuNulo = (valor: unknown): string | null =>
  typeof valor === 'string' && /^[\w-]{1,128}$/.test(valor) ? valor : null

const AGRUPAR = ['separado', 'juntar', 'herdar'] as const

export function lerPreferenciaDeCobranca(valor: unknown): PreferenciaDeCobranca {
  const { agrupar, pagadorClienteId, reguaPerfilId, cobrador } = comoMapa(valor)
  const { uid, nome } = comoMapa(cobrador)
  const uidDoCobrador = idOuNulo(uid)
  const nomeDoCobrador = typeof nome === 'string' ? nome.trim().slice(0, 80) : ''
  return {
    agrupar: AGRUPAR.find(modo => modo === agrupar) ?? null,
    pagadorClienteId: idOuNulo(pagadorClienteId),
    reguaPerfilId: idOuNulo(reguaPerfilId),
    cobrador: uidDoCobrador && nomeDoCobrador ? { uid: uidDoCobrador, nome: nomeDoCobrador } : null,
  }
}

/** Como se guarda: só o que foi escolhido. Herdar é o que já acontece sem escolha nenhuma. */
export function cobrancaParaGravar({ cobranca }: { cobranca?: unknown }): Partial<PreferenciaDeCobranca> | null {
  const { agrupar, ...resto } = lerPreferenciaDeCobranca(cobranca)
  const escolhas = { agrupar: agrupar === 'herdar' ? null : agrupar, ...resto }
  return seTiverAlgo(Object.fromEntries(Object.entries(escolhas).filter(([, valor]) => valor !== null)))
}
