/*
 * Lists the ready-made comparisons of the DRE as title, explanation and query parameters, with
 * periods counted from the current month, and turns a set of those parameters into a page address.
 */
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

export function atalhosDeComparacao(): [titulo: string, texto: string, busca: Record<string, string>][] {
  // Keeps year and month only. In 2025-03 the first shortcut runs from 2024-04 to 2025-03, twelve
  // months counting both ends, and the whole-years one covers 2023 and 2024.
  const mes = hoje().slice(0, 7)
  const passado = mesAnterior(mes)
  const ano = Number(mes.slice(0, 4))
  return [
    [
      'Mês × mês',
      'Os últimos 12 meses, uma coluna por mês, com a variação contra o mês anterior.',
      { passo: 'mes', ah: '1', de: mesAnterior(mes, 11), ate: mes },
    ],
    [
      'Mês × mesmo mês do ano passado',
      'O mês passado ao lado do mesmo mês do ano anterior.',
      { cmp: 'ano-anterior', ah: '1', de: passado, ate: passado },
    ],
    [
      'Este ano × mesmo período do ano passado',
      `De janeiro de ${ano} até este mês, ao lado do mesmo período de ${ano - 1}.`,
      { passo: 'periodo', cmp: 'ano-anterior', ah: '1', de: `${ano}-01`, ate: mes },
    ],
    [
      'Anos inteiros lado a lado',
      `${ano - 2} e ${ano - 1}, uma coluna por ano.`,
      { passo: 'ano', ah: '1', de: `${ano - 2}-01`, ate: `${ano - 1}-12` },
    ],
    [
      'Empresas lado a lado',
      'Uma coluna por empresa do grupo (no seletor do topo, deixe "Todas").',
      { eixo: 'empresa' },
    ],
    [
      'Centros de custo lado a lado',
      'Uma coluna por posto. Em "Colunas" dá para trocar por cliente ou setor.',
      { eixo: 'posto' },
    ],
  ]
}

/**
 * URLSearchParams escapes the values, so the parameters can be passed as plain text.
 */
export const enderecoDoAtalho = (busca: Record<string, string>): string => `/app/dre?${new URLSearchParams(busca)}`
