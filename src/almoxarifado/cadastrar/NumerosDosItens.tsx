/*
 * Counts the items that need attention and shows each count as a button that filters the list. The
 * filter belongs to the parent: this component compares it with each button to show which is on,
 * and sends back just the fields that change.
 */
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { dinheiroDoAlmox } from '../itens/textosDoItem'
import { caPedeAtencao, type LinhaDoItem } from './linhaDoItem'

/**
 * An empty string in a field means that this filter is off.
 */
interface Filtro {
  visao: string
  situacao: string
  ca: string
}

interface Props {
  linhas: readonly LinhaDoItem[]
  /** Nulo para quem não vê valores. */
  valor: number | null
  filtro: Filtro
  /**
   * Pressing a button that is off sends, for example, { visao: 'abaixo', localId: '', cadastro:
   * 'ativos' }, which widens the list to what was counted. Pressing it again sends { visao: '' }
   * alone, so the place and the cadastro stay as they are.
   */
  filtrar: (mudanca: Partial<Filtro & { localId: string; cadastro: string }>) => void
}

/** O que pede atenção no estoque; apertar mostra só esses itens. */
export function NumerosDosItens({ linhas, valor, filtro, filtrar }: Props) {
  // A missing ativo counts as active; just an explicit false leaves the item out.
  const ativos = linhas.filter(({ item }) => item.ativo !== false)
  const abaixo = ativos.filter(({ abaixoDoMinimo }) => abaixoDoMinimo).length
  const zerados = ativos.filter(({ situacao }) => situacao === 'zerado').length
  // Each count is taken on its own, so an item without stock and with an expired CA adds to both.
  const comCa = ativos.filter(caPedeAtencao).length
  // Os números são dos itens em uso, em todos os almoxarifados: a lista mostra os mesmos.
  const alternar = (campo: 'visao' | 'situacao' | 'ca', qual: string) => () =>
    filtrar(filtro[campo] === qual ? { [campo]: '' } : { [campo]: qual, localId: '', cadastro: 'ativos' })

  return (
    <Indicadores
      itens={[
        {
          rotulo: 'Abaixo do mínimo',
          valor: abaixo,
          tom: abaixo ? 'atencao' : 'neutro',
          ativo: filtro.visao === 'abaixo',
          aoClicar: alternar('visao', 'abaixo'),
        },
        {
          rotulo: 'Sem saldo',
          valor: zerados,
          tom: zerados ? 'grave' : 'neutro',
          ativo: filtro.situacao === 'zerado',
          aoClicar: alternar('situacao', 'zerado'),
        },
        {
          rotulo: 'CA vencido ou vencendo',
          valor: comCa,
          tom: comCa ? 'atencao' : 'neutro',
          ativo: filtro.ca === 'atencao',
          aoClicar: alternar('ca', 'atencao'),
        },
        ...(valor === null ? [] : [{ rotulo: 'Valor em estoque', valor: dinheiroDoAlmox(valor) }]),
      ]}
    />
  )
}
