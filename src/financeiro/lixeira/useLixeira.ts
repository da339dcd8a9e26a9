/*
 * Gathers what the trash screen shows: excluded expenses and invoices turned into rows of one
 * shape, plus the records of what was erased for good. Both lists are narrowed to the selected
 * company and sorted newest first. The collections are read separately, and their loading states
 * are joined into the one returned with the lists.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { ColecaoDeLancamentos, RegistroDeApagamento } from '@/data/lancamentos/trilhas'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDocumentosPorId } from '@/data/leituras/ganchos'
import type { Fatura } from '@/faturamento/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { lancamentoNaLixeira } from './exclusaoDoLancamento'

/**
 * The document must carry exclusao, which the ! takes for granted; callers filter with
 * lancamentoNaLixeira first. Invoices count as money coming in and expenses as money going out.
 */
function linhaDaLixeira(colecao: ColecaoDeLancamentos, doc: Despesa | Fatura, contraparte = '', competencia = '') {
  const { em: quando, por, motivo } = doc.exclusao!
  return {
    colecao,
    doc,
    competencia,
    quando,
    por,
    motivo,
    descricao: doc.descricao || (colecao === 'faturas' ? 'Fatura' : 'Lançamento'),
    contraparte: contraparte || '—',
    valorCentavos: doc.valorCentavos,
    sentido: colecao === 'faturas' ? ('entrada' as const) : ('saida' as const),
    vencimento: doc.dataVencimento ?? '',
  }
}

export type LinhaDaLixeira = ReturnType<typeof linhaDaLixeira>
export type Apagado = RegistroDeApagamento & { id: string; empresaId?: string }

/** O mais recente primeiro, na empresa escolhida. */
export function useLixeira() {
  const { empresaSelecionada } = useEmpresa()
  // Being cancelled is not the same as being in the trash: these two queries also bring entries
  // that were merely cancelled, and lancamentoNaLixeira drops them further down.
  const despesas = useCollection('despesas', onde('status', '==', 'Cancelada'))
  const faturas = useCollection('faturas', onde('status', '==', 'Cancelada'))
  const apagados = useCollection<Apagado>('financeiro_apagados')
  // The client is taken from the exclusao of the invoice, both here and when the row is built, so
  // the two must keep using the same field.
  const clientes = useDocumentosPorId<{ id: string; nome: string }>(
    'clientes',
    faturas.data.map(({ exclusao }) => exclusao?.clienteId),
  )
  const linhas = useMemo(
    () =>
      [
        ...despesas.data
          .filter(lancamentoNaLixeira)
          .map(uma => linhaDaLixeira('despesas', uma, uma.fornecedorNome, uma.dataCompetencia)),
        ...faturas.data
          .filter(lancamentoNaLixeira)
          .map(uma => linhaDaLixeira('faturas', uma, clientes[uma.exclusao?.clienteId ?? '']?.nome, uma.competencia)),
      ]
        .filter(({ doc }) => passaNaEmpresa(doc.empresaId, empresaSelecionada))
        .sort((a, b) => b.quando.localeCompare(a.quando)),
    [despesas.data, faturas.data, clientes, empresaSelecionada],
  )
  // The reading of clients is left out of the joined state, so a row can appear with a dash as
  // counterparty until its name arrives. Filtering erased records makes a new array, which keeps
  // the sort from reordering the data held by the hook.
  return {
    linhas,
    apagados: apagados.data
      .filter(({ empresaId }) => passaNaEmpresa(empresaId, empresaSelecionada))
      .sort((a, b) => b.apagadoEm.localeCompare(a.apagadoEm)),
    ...juntarLeituras(despesas, faturas, apagados),
  }
}
