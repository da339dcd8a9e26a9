/*
 * Measures absences against the limits set in MOTIVOS_DE_AUSENCIA. avisoDoLimiteLegal tests a
 * launch together with the others and returns the first limit exceeded; usoDosLimitesLegais tells
 * how much of each limit is spent. Both count distinct dates through diasDoMotivo, so two records
 * of a reason on one day weigh as one.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { type Ausencia, ausenciasPorDia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { MOTIVOS_DE_AUSENCIA } from '@/escalas/jornada/motivosDeAusencia'

const emDias = (n: number) => pluralizar(n, 'dia', 'dias')

const diasDoMotivo = (ausencias: readonly Ausencia[], id: string): Dia[] => [
  ...ausenciasPorDia(ausencias.filter(({ motivo }) => motivo === id)).keys(),
]

/**
 * The window has twelve months with both ends included, hence the + 1: 2027-03-10 gives
 * 2026-03-11. Date.UTC carries the overflow, so 2027-12-31 gives 2027-01-01. Text that does not
 * start with a date gives an empty string.
 */
export function inicioDosUltimos12Meses(dia: unknown): Dia {
  const [, ano, mes, numero] = /^(\d{4})-(\d{2})-(\d{2})/.exec(String(dia)) ?? []
  return ano ? new Date(Date.UTC(+ano - 1, Number(mes) - 1, Number(numero) + 1)).toISOString().slice(0, 10) : ''
}

/** Só avisa: a convenção ou a empresa podem dar mais do que a lei. */
export function avisoDoLimiteLegal(motivo: string, de: Dia, ate: Dia, outras: readonly Ausencia[]): string | null {
  const { limite, rotulo, baseLegal } = MOTIVOS_DE_AUSENCIA.find(({ id }) => id === motivo) ?? {}
  const dias = datasDoPeriodo(de, ate)
  if (!limite || !dias.length) return null
  const aLeiDa = (n: number, janela = '') =>
    `A lei dá ${emDias(n)}${janela} para ${rotulo?.toLowerCase()} (${baseLegal})`
  if (limite.dias && dias.length > limite.dias)
    return `${aLeiDa(limite.dias)}; este lançamento tem ${emDias(dias.length)}. Se a convenção ou a empresa dão mais, siga — o comprovante decide.`

  // Days this launch shares with the others are taken out, so they are not counted twice.
  const outros = diasDoMotivo(outras, motivo).filter(dia => !dias.includes(dia))
  const todos = [...outros, ...dias]
  if (limite.total && todos.length > limite.total)
    return `${aLeiDa(limite.total, ' no total')}; com este, são ${emDias(todos.length)}.`
  // A launch that crosses New Year is tested in each year it touches, with only that year's days.
  for (const ano of new Set(dias.map(dia => dia.slice(0, 4)))) {
    const noAno = todos.filter(dia => dia.startsWith(ano)).length
    if (limite.porAno && noAno > limite.porAno)
      return `${aLeiDa(limite.porAno, ' por ano')}; com este, são ${emDias(noAno)} em ${ano}.`
  }
  const desde = inicioDosUltimos12Meses(de)
  // Earlier days count inside the window that ends at de, while the launch's own days all count:
  // two before plus three now make five.
  const naJanela = outros.filter(dia => desde <= dia && dia <= de).length + dias.length
  return limite.por12Meses && naJanela > limite.por12Meses
    ? `${aLeiDa(limite.por12Meses, ' a cada 12 meses')}; com este, são ${emDias(naJanela)} nos últimos 12 meses.`
    : null
}

export interface UsoDoLimite {
  motivo: string
  rotulo: string
  baseLegal: string
  usados: number
  limite: number
  janela: 'ano' | '12meses' | 'total'
  texto: string
  esgotado: boolean
}

export function usoDosLimitesLegais(ausencias: readonly Ausencia[], hoje: Dia): UsoDoLimite[] {
  if (!ehDiaIso(hoje)) return []
  const ano = hoje.slice(0, 4)
  const desde = inicioDosUltimos12Meses(hoje)
  // None of these windows stops at hoje, so days launched ahead count as used.
  const janelas = [
    { campo: 'porAno', janela: 'ano', quando: `em ${ano}`, cabe: (dia: Dia) => dia.startsWith(ano) },
    { campo: 'por12Meses', janela: '12meses', quando: 'nos últimos 12 meses', cabe: (dia: Dia) => dia >= desde },
    { campo: 'total', janela: 'total', quando: 'no total', cabe: () => true },
  ] as const
  return MOTIVOS_DE_AUSENCIA.flatMap(({ id: motivo, rotulo, baseLegal = '', limite: daLei = {} }) => {
    // Only the first limit found is shown, in the order of janelas: a reason with both a yearly
    // and a total limit appears by year.
    const regra = janelas.find(({ campo }) => daLei[campo])
    const usados = regra ? diasDoMotivo(ausencias, motivo).filter(regra.cabe).length : 0
    if (!regra || !usados) return []
    const limite = daLei[regra.campo]!
    const texto = `${usados} de ${emDias(limite)} ${regra.quando}`
    // Reaching the limit already counts as spent, whereas avisoDoLimiteLegal speaks only once it
    // is passed.
    return { motivo, rotulo, baseLegal, usados, limite, janela: regra.janela, texto, esgotado: usados >= limite }
  })
}
