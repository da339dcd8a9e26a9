/*
 * Holds what the report tabs share: the starting filters, the request for titles, the select lists
 * and the words that describe the current cut. `titulosDaAba` turns a tab's period into a
 * `PedidoDeTitulos`, or null when nothing is to be read. `listaDoFiltro` ties one filter field to
 * its options and to `mudar`, and the lists it builds can go on to `recorteEmPalavras`, so the
 * text follows the filters.
 */
import { type Dia, mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type Filtro, resumoDosFiltros } from '@/data/ui/listas/opcoes'
import { MESES_DO_DSO } from '@/faturamento/central/recebiveis'
import { periodoDeComparacao } from '../../demonstrativos/motor/periodos'
import type { Regime } from '../../demonstrativos/motor/tipos'
import type { PedidoDeTitulos } from '../../periodo/buscasDoPeriodo'
import { type Lado, LIMITES_PADRAO } from '../curvaAbc'
import { chaveDoFornecedor, nomeDoFornecedor } from '../nomes'
import type { DadosDosRelatorios } from './useDadosDosRelatorios'

export type Aba = 'prazos' | 'abc' | 'dre' | 'extrato'

/**
 * The period starts as three months, the current one included: for 2024-05-20 it runs from 2024-03
 * to 2024-05. `Escolhidos` is drawn from this return value, so a filter added here also reaches
 * `PropsDaAba`.
 */
export const filtrosIniciais = (hoje: Dia) => ({
  de: mesAnterior(hoje.slice(0, 7), 2),
  ate: hoje.slice(0, 7),
  ...LIMITES_PADRAO,
  clienteId: '',
  fornecedor: '',
  postoId: '',
  centroCustoId: '',
  categoriaId: '',
  incluirFolha: false,
  lado: 'clientes' as Lado,
  regime: 'competencia' as Regime,
})

type Escolhidos = ReturnType<typeof filtrosIniciais>

/** As abas dividem os mesmos filtros; cada uma mostra os que usa. */
export interface PropsDaAba {
  dados: DadosDosRelatorios
  filtros: Escolhidos & { hoje: Dia; empresaId: string }
  mudar(campos: Partial<Escolhidos>): void
}

/**
 * An inverted period asks for nothing. The last return serves 'prazos' and 'extrato': it starts
 * MESES_DO_DSO - 1 months before `de` and ends at the later of `ate` and the current month. The
 * sort works because yyyy-mm text orders by date: 2024-03 against 2024-05 gives 2024-05.
 */
export function titulosDaAba(aba: Aba, { de, ate, regime }: Escolhidos, hoje: Dia): PedidoDeTitulos | null {
  if (aba === 'dre' || de > ate) return null
  if (aba === 'abc') return { de: periodoDeComparacao(de, ate, 'anterior').deDia, ate, caixa: regime === 'caixa' }
  // O saldo de um dia passado inclui tudo o que só se quitou depois dele, por baixa ou por nota de crédito.
  return { de: mesAnterior(de, MESES_DO_DSO - 1), ate: [ate, hoje.slice(0, 7)].sort()[1]!, caixa: true, abertos: true }
}

/** Os cadastrados e os que só existem como nome numa conta. */
function opcoesDeFornecedor({ fornecedores, despesas, nomes }: DadosDosRelatorios, escolhido: string) {
  const opcoes = new Map(fornecedores.map(({ id, nome }) => [id, nome]))
  for (const despesa of despesas) {
    const chave = chaveDoFornecedor(despesa)
    if (chave && !opcoes.has(chave)) opcoes.set(chave, nomeDoFornecedor(nomes, chave, despesa))
  }
  // Keeps the chosen supplier in the list even when no loaded expense names it, so the select can
  // still show its value.
  if (escolhido && !opcoes.has(escolhido)) opcoes.set(escolhido, nomeDoFornecedor(nomes, escolhido))
  return [...opcoes].map(([id, nome]) => ({ id, nome }))
}

const LISTAS = {
  clienteId: ['Cliente', dados => dados.clientes],
  fornecedor: ['Fornecedor', opcoesDeFornecedor],
  postoId: ['Posto', dados => dados.postos],
  centroCustoId: ['Setor', dados => dados.centrosCusto],
  categoriaId: ['Categoria', dados => dados.categorias.filter(({ grupo }) => /^(custo|despesa)-/.test(grupo))],
} satisfies Record<string, [string, (dados: DadosDosRelatorios, escolhido: string) => Filtro['opcoes']]>

export function listaDoFiltro({ dados, filtros, mudar }: PropsDaAba, campo: keyof typeof LISTAS): Filtro {
  const [rotulo, opcoesDe] = LISTAS[campo]
  // Um gasto é de um posto ou de um setor, nunca dos dois.
  const limpa = (campo === 'postoId' || campo === 'centroCustoId') && { postoId: '', centroCustoId: '' }
  const valor = filtros[campo]
  // For the other fields `limpa` is false and spreads nothing. It must come before `[campo]` so
  // the new value survives: choosing posto p1 sends postoId p1 and an empty centroCustoId.
  return { rotulo, valor, opcoes: opcoesDe(dados, valor), aoMudar: novo => mudar({ ...limpa, [campo]: novo }) }
}

/**
 * False and empty pieces drop out in the `flatMap`, so a caller may pass a condition joined to a
 * text in `outros`.
 */
export const recorteEmPalavras = (
  { dados, filtros }: PropsDaAba,
  listas: readonly Filtro[] = [],
  ...outros: (string | false)[]
): string[] =>
  [
    `Período: ${mesBr(filtros.de)} a ${mesBr(filtros.ate)}`,
    dados.textoDaEmpresa,
    resumoDosFiltros(listas),
    ...outros,
  ].flatMap(texto => texto || [])
