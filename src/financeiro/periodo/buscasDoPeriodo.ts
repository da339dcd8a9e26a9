import type { Filtro } from '@nuvem/comum/consulta'
import { type Dia, ehDiaIso, ehMes, type Mes, mesesEntre, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { statusEmAberto } from '@/faturamento/fatura/janelaDasFaturas'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'

/** Sempre vem o que tem competência, nota de crédito ou quitação nos meses do período. */
export interface PedidoDeTitulos {
  de: Mes | Dia
  ate: Mes | Dia
  /** Também tudo o que teve baixa de `de` em diante: o que se pagou em parte só guarda o dia da última. */
  caixa?: boolean
  /** Também o que está em aberto, de qualquer época, menos as provisões da folha. */
  abertos?: boolean
  soFaturas?: boolean
}

/** Um mês vale do primeiro ao último dia dele. */
export const diasDoPeriodo = ({ de, ate }: Periodo): Periodo => ({
  de: ehMes(de) ? `${de}-01` : de,
  ate: ehMes(ate) ? ultimoDiaDoMes(ate) : ate,
})

export type Buscas = readonly (Filtro[] | false)[]

const MESES_NUMA_BUSCA = 1_000

/** As mesmas na página e no servidor; nulas quando o período não se lê. */
export function buscasDoPeriodo(pedido: PedidoDeTitulos): { faturas: Buscas; despesas: Buscas } | null {
  const { de, ate } = diasDoPeriodo(pedido)
  if (!ehDiaIso(de) || !ehDiaIso(ate) || de > ate) return null
  const { caixa = false, abertos = false } = pedido
  const primeiro = de.slice(0, 7)
  const ultimo = ate.slice(0, 7)
  const desde = (campo: string): Filtro[] => [[campo, '>=', primeiro]]
  // O til vem depois de qualquer dia e hora do mês.
  const depoisDoUltimo = `${ultimo}~`
  const nosMeses = (campo: string): Filtro[] => [...desde(campo), [campo, '<', depoisDoUltimo]]
  // Os títulos dos meses já vieram pela competência: dos quitados, só os outros, ou viriam quase todos duas vezes.
  const quitados = (competencia: string): Filtro[] => [
    ...(caixa ? desde('dataPagamento') : nosMeses('dataPagamento')),
    [competencia, 'not-between', [primeiro, depoisDoUltimo]],
  ]
  const pendente: Filtro = ['status', '==', 'Pendente']
  const { provisoes } = CATEGORIAS_DA_PONTE
  return {
    faturas: [
      nosMeses('competencia'),
      [['competencia', 'in', [null, '']]],
      [['mesesComCredito', 'array-contains-any', mesesEntre(primeiro, ultimo, MESES_NUMA_BUSCA)]],
      quitados('competencia'),
      caixa && desde('ultimoRecebimentoEm'),
      abertos && [['status', 'in', [...statusEmAberto]]],
    ],
    despesas: pedido.soFaturas
      ? []
      : [
          nosMeses('dataCompetencia'),
          quitados('dataCompetencia'),
          caixa && desde('ultimoPagamentoEm'),
          abertos && [pendente, ['categoriaId', '!=', provisoes]],
          abertos && [pendente, ['categoriaId', '==', provisoes], ['origem', '!=', ORIGEM_DA_PONTE]],
        ],
  }
}

/** Cada título uma vez só, por mais buscas que o tragam. Uma busca só nunca traz o mesmo duas vezes. */
export function juntarTitulos<T extends { id: string }>(listas: readonly (readonly T[])[]): T[] {
  const comTitulos = listas.filter(({ length }) => length)
  if (comTitulos.length < 2) return comTitulos.flat()
  const porId = new Map<string, T>()
  for (const lista of comTitulos) for (const titulo of lista) porId.set(titulo.id, titulo)
  return [...porId.values()]
}
