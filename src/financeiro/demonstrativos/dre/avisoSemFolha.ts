/*
 * Writes one text about months without payroll, joining up to three kinds of sentence: finished
 * months, finished months of particular companies, and the month in course. Parts that do not
 * apply become false and are filtered out before joining.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'

type DaEmpresa = { empresa: { nome: string }; meses: readonly Mes[] }

/** Ao mês em curso também faltam faturas: sem elas, o resultado pode sair menor do que é, e não maior. */
export function avisoSemFolha(semFolha: readonly Mes[], hoje: Dia, deAlgumas: readonly DaEmpresa[] = []): string {
  // Months are year-month text, so comparing them as strings follows the calendar: 2024-12 comes
  // before 2025-01.
  const emCurso = hoje.slice(0, 7)
  const acabados = semFolha.filter(mes => mes < emCurso)
  return [
    acabados.length > 0 &&
      `Sem folha lançada em ${acabados.map(mesBr).join(', ')}. O resultado e a margem estão sem os salários, e saem maiores do que são: feche a folha e lance-a no Contas a Pagar.`,
    ...deAlgumas.map(({ empresa, meses }) => {
      const dela = meses.filter(mes => mes < emCurso)
      return (
        dela.length > 0 &&
        `Falta a folha de ${dela.map(mesBr).join(', ')} da empresa ${empresa.nome}: o resultado de todas sai maior do que é.`
      )
    }),
    semFolha.includes(emCurso) && `${mesBr(emCurso)} ainda está em curso: faltam a folha e as faturas do mês.`,
  ]
    .filter(Boolean)
    .join(' ')
}
