/*
 * Rebuilds the list of closings and reopenings of a payroll from stored data whose shape is not
 * taken for granted. Stored entries and those derived from the payroll's own fields go through the
 * same normalisation, are merged without repeats and are sorted by time. The search for a person's
 * last reopening reads that list from the end, so it relies on the sorting.
 */
import { type CabecalhoDaFolha, type EntradaDoHistoricoDaFolha, pessoasDaFolha } from '../folhaFechada'

type ComHistorico = Partial<CabecalhoDaFolha> | null | undefined

const texto = (valor: unknown) => (typeof valor === 'string' && valor.trim()) || null
/**
 * Zero is kept as a real amount; NaN, infinities and numeric strings become null.
 */
const numero = (valor: unknown) => (typeof valor === 'number' && Number.isFinite(valor) ? valor : null)

/**
 * Returns an array of one or none so that flatMap drops entries with no time or an unknown type,
 * including the reopening built below for a payroll that was never reopened.
 */
function normalizar(entrada: Partial<Record<keyof EntradaDoHistoricoDaFolha, unknown>>): EntradaDoHistoricoDaFolha[] {
  const em = texto(entrada?.em)
  const tipo = entrada?.tipo
  const funcionarioId = texto(entrada?.funcionarioId)
  if (!em || (tipo !== 'fechada' && tipo !== 'reaberta')) return []
  return [
    {
      tipo,
      em,
      por: texto(entrada.por) ?? '—',
      motivo: texto(entrada.motivo),
      pessoas: numero(entrada.pessoas),
      liquidoCentavos: numero(entrada.liquidoCentavos),
      ...(funcionarioId && { funcionarioId, pessoa: texto(entrada.pessoa) ?? '—' }),
    },
  ]
}

/** Do mais antigo ao mais novo. O fechamento e a reabertura de agora entram mesmo que a lista guardada não os tenha. */
export function historicoDaFolha(fechada: ComHistorico): EntradaDoHistoricoDaFolha[] {
  if (!fechada) return []
  const guardadas = Array.isArray(fechada.historico) ? fechada.historico.flatMap(normalizar) : []
  const atuais = [
    {
      tipo: 'fechada',
      em: fechada.fechadaEm,
      por: fechada.fechadaPor,
      pessoas: pessoasDaFolha(fechada),
      liquidoCentavos: fechada.totalLiquidoCentavos,
    },
    { tipo: 'reaberta', em: fechada.reabertaEm, por: fechada.reabertaPor, motivo: fechada.reaberturaMotivo },
  ].flatMap(normalizar)
  // Type and time identify an event. On a match the stored entry wins, as it may carry the
  // funcionarioId that the derived one lacks.
  const faltam = atuais.filter(atual => !guardadas.some(({ tipo, em }) => tipo === atual.tipo && em === atual.em))
  return [...guardadas, ...faltam].sort((a, b) => a.em.localeCompare(b.em))
}

/**
 * A reopening recorded without a funcionarioId, as the derived one is, never matches here.
 */
export const ultimaReaberturaDaPessoa = (
  fechada: ComHistorico,
  funcionarioId: string,
): EntradaDoHistoricoDaFolha | null =>
  historicoDaFolha(fechada).findLast(
    entrada => entrada.tipo === 'reaberta' && entrada.funcionarioId === funcionarioId,
  ) ?? null
