import { quantidadeComNome } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import type { Despesa } from '../../despesa'
import { idDaContaDaLinha } from '../../rateio'
import { saldoAPagar } from '../../saldoDaDespesa'
import { SITUACOES, type Situacao } from './filtros'
import type { ListaDeDespesas } from './useListaDeDespesas'

const TONS: [Situacao, Tom][] = [
  ['aberto', 'neutro'],
  ['vencidas', 'grave'],
  ['aprovacao', 'atencao'],
  ['remessa', 'info'],
  ['pagas', 'ok'],
]

const quanto = (linha: Despesa) =>
  linha.status === 'Pago' ? (linha.valorPagoCentavos ?? linha.valorCentavos) : saldoAPagar(linha)

interface Props {
  lista: ListaDeDespesas
  escolhida: Situacao
  escolher: (situacao: Situacao) => void
}

export function TotaisDasDespesas({ lista, escolhida, escolher }: Props) {
  const itens = TONS.map(([situacao, tom]) => {
    const linhas = lista.deTodaSituacao.filter(lista.testes[situacao])
    const contas = new Set(linhas.map(({ id }) => idDaContaDaLinha(id))).size
    return {
      rotulo: SITUACOES[situacao],
      valor: formatarCentavos(linhas.reduce((soma, linha) => soma + quanto(linha), 0)),
      apoio: quantidadeComNome(contas, 'conta', 'contas'),
      tom: contas ? tom : undefined,
      ativo: situacao === escolhida,
      aoClicar: () => escolher(situacao === escolhida ? 'todas' : situacao),
    }
  })
  return <Indicadores itens={itens} />
}
