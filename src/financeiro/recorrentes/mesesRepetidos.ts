import { type Dia, mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { emLista } from '@/data/texto/basico'
import { conferirDuplicidade } from '../pagar/lancar/conferirDuplicidade'
import type { EmpresaQueDeve } from './empresaQueDeve'
import { mesesDaContaFixa } from './mesesDaContaFixa'
import type { ContaFixa } from './tipos'

const MESES_A_FRENTE = 120

/** O aluguel que já se importou para uns meses, e que este modelo novo lançaria outra vez neles. */
export function avisoDosMesesRepetidos(
  modelo: Omit<ContaFixa, 'id'>,
  despesas: readonly Despesa[],
  hoje: Dia,
  empresaDe: EmpresaQueDeve,
): string | null {
  const lancaria = (despesa: Despesa) =>
    despesa.status !== 'Cancelada' &&
    conferirDuplicidade({ nova: despesa, existentes: [], modelosPorLancar: [modelo], empresaDe }).length > 0
  const comIgual = new Set(despesas.filter(lancaria).map(despesa => vencimentoDaDespesa(despesa)?.slice(0, 7)))
  const atual = hoje.slice(0, 7)
  const meses = mesesDaContaFixa(modelo, atual, mesAnterior(atual, -MESES_A_FRENTE))
  const repetidos = meses.filter(mes => comIgual.has(mes))
  if (!repetidos.length) return null
  const ultimo = repetidos.at(-1)!
  const seguinte = meses[repetidos.length]
  // Com um mês livre pelo meio, começar depois do último deixaria esse por lançar.
  return seguinte && meses.indexOf(ultimo) < repetidos.length
    ? `Já há contas iguais até ${mesBr(ultimo)}: comece em ${mesBr(seguinte)}, ou elas contam duas vezes.`
    : `Já há contas iguais em ${emLista(repetidos.map(mesBr))}: exclua-as, ou elas contam duas vezes.`
}
