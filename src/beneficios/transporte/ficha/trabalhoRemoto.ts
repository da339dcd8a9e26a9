import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import type { TrabalhoRemoto } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'

export const DIAS_DA_SEMANA = ['domingo', 'segunda', 'terça', 'quarta', 'quinta', 'sexta', 'sábado'] as const

const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '')
const lista = <T>(valor: unknown): T[] => (Array.isArray(valor) ? valor : [])

/** Só os campos conhecidos, com o que faltar vazio. */
export function normalizarTrabalhoRemoto(guardado: Partial<TrabalhoRemoto> | null | undefined): TrabalhoRemoto | null {
  if (!guardado) return null
  const { regime } = guardado
  return {
    regime: regime === 'hibrido' || regime === 'integral' ? regime : '',
    diasDaSemana: lista<number>(guardado.diasDaSemana),
    de: texto(guardado.de),
    ate: texto(guardado.ate),
    referencia: texto(guardado.referencia),
    presencialEm: lista<string>(guardado.presencialEm),
    por: guardado.por ?? null,
    em: texto(guardado.em),
  }
}

/** Com um "Desde" mais novo começa outro regime, e o de antes vale até à véspera; com o mesmo, corrige-se o que lá está. */
export const desdeDoRemoto = (era: TrabalhoRemoto | null, agora: TrabalhoRemoto | null): ValeDesde =>
  era && agora && agora.de > era.de ? agora.de : SEMPRE

export function resumoDoTrabalhoRemoto(remoto: TrabalhoRemoto | null): string {
  if (!remoto) return 'nenhum — todo dia de escala dá VT'
  const periodo = `desde ${diaBr(remoto.de) || '?'}${remoto.ate ? ` até ${diaBr(remoto.ate)}` : ''}`
  if (remoto.regime === 'integral') return `integral, ${periodo}`
  const dias = remoto.diasDaSemana.map(dia => DIAS_DA_SEMANA[dia]?.slice(0, 3)).filter(Boolean)
  return `híbrido (${dias.join(', ') || 'sem dias'}), ${periodo}`
}
