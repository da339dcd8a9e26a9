/*
 * Decides which invoices appear in the receivables list and in what order, and puts the same
 * choice into words for the printed page. The filter object can come from the address, from a
 * dropdown or from an age tile, and an empty field in it means no restriction. The table of
 * situations serves the screen's options, the address check, the filter and the description, so a
 * new situation is added in one place.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaEmAberto, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { competenciaDaFatura } from '../../fatura/faturaNoTempo'
import { type FaixaDeIdade, faixaDeIdade, faturaVencida, rotulosDaIdade } from '../../fatura/vencimento'
import type { Fatura } from '../../tipos'

/**
 * The keys are what the filter object stores and what the "f" parameter carries, so renaming one
 * breaks existing links. A key not listed here lets every situation through in the filter.
 */
export const SITUACOES: Readonly<Record<string, { nome: string; passa: (fatura: Fatura, hoje: Dia) => boolean }>> = {
  abertas: { nome: 'Em aberto', passa: faturaEmAberto },
  vencidas: { nome: 'Vencidas', passa: faturaVencida },
  previstas: { nome: 'Previstas', passa: faturaPrevista },
  pagas: { nome: 'Pagas', passa: faturaPaga },
  canceladas: { nome: 'Canceladas', passa: faturaCancelada },
}

export interface FiltrosDoReceber {
  situacao: string
  clienteId: string
  mes: Mes
  faixa: string
  /** Quem chega pelo link de uma fatura vê só ela, até mexer num filtro. */
  faturaId: string
}

export const SO_AS_ABERTAS: FiltrosDoReceber = { situacao: 'abertas', clienteId: '', mes: '', faixa: '', faturaId: '' }

/**
 * An invoice id wins over "f", and the situation is cleared with it; otherwise a link to a paid or
 * cancelled invoice would open an empty list under "abertas".
 */
export function filtrosDoEndereco(parametros: URLSearchParams): FiltrosDoReceber {
  const faturaId = parametros.get('id')
  const situacao = parametros.get('f') ?? ''
  if (faturaId) return { ...SO_AS_ABERTAS, situacao: '', faturaId }
  // Object.hasOwn accepts only the listed keys. A plain lookup would also find inherited names,
  // such as "toString", and take them for situations. Anything unknown falls back to the open
  // ones.
  return Object.hasOwn(SITUACOES, situacao) ? { ...SO_AS_ABERTAS, situacao } : SO_AS_ABERTAS
}

/**
 * Deleted invoices never pass, even by direct link. An age range also requires the invoice to be
 * open. Oldest due dates come first, except for "pagas" and for all situations, which start with
 * the newest; a missing date counts as empty text, so it leads the first order and ends the
 * second. The filter makes a new array, so sorting does not disturb the caller's.
 */
export const filtrarContasAReceber = (
  faturas: readonly Fatura[],
  { situacao, clienteId, mes, faixa, faturaId }: FiltrosDoReceber,
  hoje: Dia,
): Fatura[] =>
  faturas
    .filter(
      fatura =>
        !fatura.exclusao &&
        (!faturaId || fatura.id === faturaId) &&
        (SITUACOES[situacao]?.passa(fatura, hoje) ?? true) &&
        (!clienteId || fatura.clienteId === clienteId) &&
        (!mes || competenciaDaFatura(fatura) === mes) &&
        (!faixa || (faturaEmAberto(fatura) && faixaDeIdade(fatura, hoje) === faixa)),
    )
    .sort(
      (a, b) =>
        (a.dataVencimento ?? '').localeCompare(b.dataVencimento ?? '') * (situacao === 'pagas' || !situacao ? -1 : 1),
    )

/** No papel não se veem os campos do filtro: o recorte diz todos. */
export const descreverFiltros = (
  { situacao, clienteId, mes, faixa, faturaId }: FiltrosDoReceber,
  nomeDoCliente: (id: string) => string,
  busca: string,
): string[] =>
  [
    faturaId ? 'Só a fatura aberta pelo link' : (SITUACOES[situacao]?.nome ?? 'Todas as situações'),
    clienteId && `Cliente: ${nomeDoCliente(clienteId)}`,
    mes && `Mês: ${mesBr(mes)}`,
    faixa && `Idade: ${rotulosDaIdade[faixa as FaixaDeIdade] ?? faixa}`,
    busca.trim() && `Busca: ${busca.trim()}`,
  ].filter(Boolean)
