/*
 * Turns the recurring-bill models into expected cash outflows between two days. Models are
 * narrowed by company, expanded into one occurrence per month, stripped of months already
 * launched, and given a due date. Nothing is written: the caller gets the movements plus warnings
 * counted along the way.
 */
import type { Dia } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { descricaoComFornecedor, type MovimentoDeCaixa } from '../projecao/movimentos'
import type { EmpresaQueDeve } from './empresaQueDeve'
import { chaveDaContaFixa, mesesDaContaFixa, valorDoMes, vencimentoDoMes } from './mesesDaContaFixa'
import type { ContaFixa } from './tipos'

interface Pedido {
  contas: readonly ContaFixa[]
  de: Dia
  ate: Dia
  empresaId?: string | null
  empresaDe: EmpresaQueDeve
  jaLancadas?: ReadonlySet<string>
  feriadosExtras?: readonly Dia[]
}

export function projetarContasFixas({ contas, de, ate, empresaId, empresaDe, jaLancadas, feriadosExtras }: Pedido) {
  const ocorrencias = contas
    .filter(conta => passaNaEmpresa(empresaDe(conta), empresaId))
    .flatMap(conta => mesesDaContaFixa(conta, de.slice(0, 7), ate.slice(0, 7)).map(mes => ({ conta, mes })))
  const porLancar = ocorrencias.filter(({ conta, mes }) => !jaLancadas?.has(chaveDaContaFixa(conta.id, mes)))
  // Months were picked by YYYY-MM alone, so the real due date is checked here: with `ate`
  // 2026-05-31, a May bill due on 2026-06-01 drops out.
  const noPeriodo = porLancar
    .map(({ conta, mes }) => ({ conta, mes, vencimento: vencimentoDoMes(conta, mes, { feriadosExtras }) }))
    .filter(({ vencimento }) => vencimento <= ate)
  // A due date before `de` is moved up to `de` and marked 'atrasado', so an unpaid bill still
  // weighs on the period instead of vanishing.
  const movimentos = noPeriodo.map(
    ({ conta, mes, vencimento }): MovimentoDeCaixa => ({
      id: `fixa-${conta.id}-${mes}`,
      descricao: descricaoComFornecedor(conta),
      origem: 'despesa',
      entrada: false,
      categoriaId: conta.categoriaId,
      postoId: conta.postoId,
      referenciaId: conta.id,
      data: vencimento < de ? de : vencimento,
      situacao: vencimento < de ? 'atrasado' : 'previsto',
      valorCentavos: valorDoMes(conta),
      nota: conta.valorEstimado
        ? 'conta fixa — valor ESTIMADO, ainda não tem boleto'
        : 'conta fixa — lançada sozinha todo mês',
    }),
  )
  const estimadas = noPeriodo.filter(({ conta }) => conta.valorEstimado).length
  // Counted before the due-date cut, so it covers launched months whose due date falls after
  // `ate`.
  const materializadas = ocorrencias.length - porLancar.length
  const avisos = [
    estimadas > 0 &&
      `${estimadas} lançamento(s) usam valor estimado (luz, água, telefone) — o boleto real pode divergir.`,
    materializadas > 0 &&
      `${materializadas} conta(s) já viraram lançamento em Contas a Pagar e não são projetadas de novo.`,
  ]
  return { movimentos, materializadas, avisos: avisos.filter(aviso => aviso !== false) }
}
