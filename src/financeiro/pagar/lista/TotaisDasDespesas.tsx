/*
 * Shows one indicator per situation, with its number of accounts and its sum, and lets a click
 * filter the list by it. The figures come from `deTodaSituacao`, so choosing one situation does
 * not empty the others.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { idDaContaDaLinha } from '../../rateio'
import { SITUACOES, type Situacao } from './filtros'
import { quantoPesa } from './totais'
import type { ListaDeDespesas } from './useListaDeDespesas'

const TONS: [Situacao, Tom][] = [
  ['aberto', 'neutro'],
  ['vencidas', 'grave'],
  ['aprovacao', 'atencao'],
  ['remessa', 'info'],
  ['pagas', 'ok'],
]

interface Props {
  lista: ListaDeDespesas
  escolhida: Situacao
  escolher: (situacao: Situacao) => void
}

export function TotaisDasDespesas({ lista, escolhida, escolher }: Props) {
  const lendo = lista.carregando
  // While loading, a dash replaces the sum and the count is left off, so partial figures are not
  // taken as final.
  const itens = TONS.map(([situacao, tom]) => {
    const linhas = lista.deTodaSituacao.filter(lista.testes[situacao])
    // Lines 'd#1' and 'd#2' of one split account count as one account, though both amounts enter
    // the sum.
    const contas = new Set(linhas.map(({ id }) => idDaContaDaLinha(id))).size
    return {
      id: SITUACOES[situacao],
      rotulo: lendo ? SITUACOES[situacao] : `${contas} · ${SITUACOES[situacao]}`,
      valor: lendo ? '—' : formatarCentavos(somaDe(linhas, quantoPesa)),
      tom: contas ? tom : undefined,
      ativo: situacao === escolhida,
      // Clicking the active indicator again returns to 'todas'.
      aoClicar: () => escolher(situacao === escolhida ? 'todas' : situacao),
    }
  })
  return <Indicadores itens={itens} />
}
