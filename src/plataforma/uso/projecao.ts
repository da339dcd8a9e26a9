import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { deslocamentoDoFuso, diaNoFuso } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { TipoDeUso, UsoPorTipo } from './precos'

const MS_POR_MINUTO = 60_000
const MS_POR_DIA = 86_400_000
const MAXIMO_DE_DIAS_DE_BASE = 7
const UMA_HORA_DO_DIA = 1 / 24

export interface ProjecaoDoMes {
  acumulado: number
  mediaDiaria: number
  projecao: number
  /** Quantos dias inteiros deram a média; zero quando só há o de hoje. */
  diasDeBase: number
}

/** Que parte do dia de hoje já passou, de 0 a 1. */
const parteDoDia = (agoraMs: number): number =>
  ((agoraMs + deslocamentoDoFuso(agoraMs) * MS_POR_MINUTO) % MS_POR_DIA) / MS_POR_DIA

/** Onde chega a quantidade no fim do mês de agora, se os dias que faltam forem como os últimos. */
export function projecaoDoMes(porDia: Readonly<Record<Dia, number>>, agoraMs: number): ProjecaoDoMes {
  const hoje = diaNoFuso(agoraMs)
  if (!hoje) return { acumulado: 0, mediaDiaria: 0, projecao: 0, diasDeBase: 0 }
  const usado = (dia: Dia) => inteiroPositivo(porDia[dia])
  const dias = diasDoMes(hoje.slice(0, 7))
  const ateOntem = dias.filter(dia => dia < hoje)
  // Antes do primeiro uso o cliente ainda não existia: esses dias baixariam a média.
  const primeiro = ateOntem.findIndex(dia => usado(dia) > 0)
  const base = primeiro < 0 ? [] : ateOntem.slice(primeiro).slice(-MAXIMO_DE_DIAS_DE_BASE)
  const jaPassou = parteDoDia(agoraMs)
  const media = base.length ? somaDe(base, usado) / base.length : usado(hoje) / Math.max(jaPassou, UMA_HORA_DO_DIA)
  const acumulado = somaDe(dias, usado)
  const diasQueFaltam = dias.length - ateOntem.length - jaPassou
  return {
    acumulado,
    mediaDiaria: Math.round(media),
    projecao: Math.round(acumulado + media * diasQueFaltam),
    diasDeBase: base.length,
  }
}

/** O mês de agora completado até o fim; a conta dele é a que se espera pagar. */
export function projetarMes(porDia: Readonly<Record<Dia, UsoPorTipo>>, agoraMs: number): Record<Dia, UsoPorTipo> {
  const hoje = diaNoFuso(agoraMs)
  if (!hoje) return {}
  const dias = diasDoMes(hoje.slice(0, 7))
  const tipos = [...new Set(dias.flatMap(dia => Object.keys(porDia[dia] ?? {}) as TipoDeUso[]))]
  const mediaDe = (tipo: TipoDeUso) => {
    const doTipo = Object.fromEntries(dias.map(dia => [dia, porDia[dia]?.[tipo] ?? 0]))
    return projecaoDoMes(doTipo, agoraMs).mediaDiaria
  }
  const medias = tipos.map(tipo => [tipo, mediaDe(tipo)] as const)
  const faltaDeHoje = 1 - parteDoDia(agoraMs)
  const hojeInteiro = medias.map(([tipo, media]) => [
    tipo,
    inteiroPositivo(porDia[hoje]?.[tipo]) + Math.round(media * faltaDeHoje),
  ])
  return Object.fromEntries(
    dias
      .filter(dia => dia >= hoje || porDia[dia])
      .map(dia => [dia, dia < hoje ? { ...porDia[dia] } : Object.fromEntries(dia === hoje ? hojeInteiro : medias)]),
  )
}
