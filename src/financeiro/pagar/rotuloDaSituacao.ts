/*
 * Chooses the label and tone of an expense, looking at its status and at payroll provisions before
 * its due date, so a paid or cancelled account does not read as overdue.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import type { Tom } from '@/data/ui/avisos/Selo'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'

const DIAS_DE_AVISO = 7

export function situacaoDaDespesa(despesa: Despesa, hoje: Dia): { rotulo: string; tom: Tom; esmaecida?: true } {
  if (despesa.status === 'Pago') return { rotulo: 'Pago', tom: 'ok' }
  if (despesa.status === 'Cancelada') return { rotulo: 'Cancelada', tom: 'neutro', esmaecida: true }
  if (ehProvisaoDaFolha(despesa)) return { rotulo: 'Provisão — não se paga', tom: 'neutro' }
  // Without a usable due date the distance is infinite, and the account reads "Em aberto".
  const dias = diasEntre(hoje, vencimentoDaDespesa(despesa) ?? '') ?? Number.POSITIVE_INFINITY
  if (dias < 0) return { rotulo: `Vencida ${-dias}d`, tom: 'grave' }
  // On the 10th, an account due on the 17th reads "Vence em 7d", one due on the 18th "Em aberto",
  // and one due on the 8th "Vencida 2d".
  return dias <= DIAS_DE_AVISO
    ? { rotulo: `Vence em ${dias}d`, tom: 'atencao' }
    : { rotulo: 'Em aberto', tom: 'neutro' }
}
