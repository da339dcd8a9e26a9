/*
 * The steps of an expense's life in the demonstration, each returning a new object: launched,
 * approved, paid. emDia chains them according to today's date, and payments go through the
 * program's own registrarPagamento.
 */
import type { Dia } from '@/data/calendario/dias'
import type { Despesa, LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { naManhaDe, QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import { contaDeExemplo } from '../../contas/demonstracao'
import { registrarPagamento } from '../../registrarPagamento'
import { saldoAPagar } from '../../saldoDaDespesa'

export const QUEM_APROVA = 'Helena Duarte'

/**
 * campos comes last, so a status or previstoPara given there replaces the default.
 */
export const lancada = (id: string, campos: LancamentoDaDespesa): Despesa => ({
  id,
  status: 'Pendente',
  previstoPara: campos.dataVencimento,
  ...campos,
})

/**
 * Dated on the competence or today, whichever comes first, so that no approval lies in the future.
 */
export const aprovada = (despesa: Despesa, hoje: Dia): Despesa => ({
  ...despesa,
  aprovadoPor: QUEM_APROVA,
  aprovadoEm: [despesa.dataCompetencia!, hoje].sort()[0],
})

/** Sem `valorCentavos`, paga tudo. */
export const pagaEm = (despesa: Despesa, em: Dia, valorCentavos = saldoAPagar(despesa)): Despesa => {
  // The account follows from the company, so empresaId must be filled in.
  const pagamento = { em, valorCentavos, contaBancariaId: contaDeExemplo(despesa.empresaId!), por: QUEM_FATURA.nome }
  return { ...despesa, ...registrarPagamento(despesa, pagamento).patch }
}

/** Aprovada, e paga no vencimento se ele já passou. */
export const emDia = (despesa: Despesa, hoje: Dia): Despesa =>
  despesa.dataVencimento! < hoje ? pagaEm(aprovada(despesa, hoje), despesa.dataVencimento!) : aprovada(despesa, hoje)

export const atoDe = (dia: Dia, motivo: string) => ({ em: naManhaDe(dia), por: QUEM_FATURA.nome, motivo })
