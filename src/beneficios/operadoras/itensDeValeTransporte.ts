/*
 * Turns a person's approved daily transport value into the items of an order. The route is priced
 * again from its legs, tariffs and integrations, and that detail is used only if it adds up to the
 * approved value, so the items' total stays the daily value times the days.
 */
import type { TrechoDeVt } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { cobrancasDaRota, somaDasCobrancas } from '../transporte/cobrancas'
import { integracoesDaPessoa, type PessoaComCartoes } from '../transporte/integracoes'

export interface ItemDeValeTransporte {
  codigo: string
  nome: string
  valorUnitarioCentavos: number
  quantidade: number
}

/**
 * `valorDiaCentavos` must refer to the same cards as `sistemas`, since it is compared with the sum
 * of those fares alone.
 */
interface ValeDaLinha {
  valorDiaCentavos: number
  dias: number
  trechos?: readonly TrechoDeVt[] | null
  tabela: readonly TarifaVt[]
  integracoes: readonly IntegracaoVt[]
  pessoa: PessoaComCartoes
  dia: Dia
  /** Os cartões desta linha; ausente, todos. */
  sistemas?: readonly (string | null)[] | null
}

/** As passagens só vão uma a uma quando somam o valor aprovado; senão, vai o valor, num item só. */
export function itensDeValeTransporte(linha: ValeDaLinha, baseLegal: BaseParaCalculo): ItemDeValeTransporte[] {
  const { trechos, tabela, integracoes, pessoa, dia, sistemas } = linha
  const valorDia = inteiroPositivo(linha.valorDiaCentavos)
  const dias = inteiroPositivo(linha.dias)
  // Zero or negative days or value give no items, not an item worth zero.
  if (!valorDia || !dias) return []
  const cobrancas = cobrancasDaRota(
    trechos,
    tabela,
    integracoesDaPessoa(integracoes, pessoa, dia, baseLegal),
  ).cobrancas.filter(
    ({ valorCentavos, vezes, sistema }) => valorCentavos > 0 && vezes > 0 && (!sistemas || sistemas.includes(sistema)),
  )
  // Two fares of 460 add up to 920 and are listed; an approved 930 does not match and goes as one
  // item. Fares filtered down to nothing sum to 0, which also ends here.
  if (somaDasCobrancas(cobrancas) !== valorDia)
    return [{ codigo: '', nome: 'VALE TRANSPORTE', valorUnitarioCentavos: valorDia, quantidade: dias }]
  // The quantity covers the whole period: 2 fares a day over 15 days give 30, and 30 × 460 equals
  // 15 × 920.
  return cobrancas.map(({ codigo, descricao, valorCentavos, vezes }) => ({
    codigo,
    nome: descricao,
    valorUnitarioCentavos: valorCentavos,
    quantidade: vezes * dias,
  }))
}
