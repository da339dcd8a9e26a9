/*
 * Draws the month's margin as one horizontal bar per client, fed by useMargensDoMes. Until the
 * analyses exist it shows the unread card with a reason, and with no clients it renders nothing.
 * Rows keep the order the analysis gives them, and the list window decides which slice is on
 * screen.
 */
import { TrendingDown } from 'lucide-react'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useMargensDoMes } from './useMargensDoMes'

const TITULO = 'Margem por cliente'

export function CartaoMargemPorCliente() {
  const { estilo } = usePainel()
  const { analises, leitura, porque, mes, dre, nomeDoCliente, semFolha, semEmpresa } = useMargensDoMes()
  // The empty defaults let useJanelaDaLista run with length 0 before the analyses arrive. React
  // needs the same hooks in every render, so the early returns must stay below it.
  const { linhas = [], avisos = [] } = analises?.clientes ?? {}
  const janela = useJanelaDaLista(linhas.length)
  if (!analises)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<TrendingDown />}
        leitura={leitura}
        motivo={porque('Não consegui ler faturas e despesas agora — margem pela metade é pior que margem nenhuma.')}
      />
    )
  if (!linhas.length) return null
  // The first row alone sets the card's tone. Bars are drawn from the absolute result, so -5_000
  // and 5_000 have equal length and differ by tone and by the support text, which says it is a
  // loss. With revenue at or below zero, that text replaces the percentage.
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<TrendingDown />}
      tom={linhas[0]!.resultadoCentavos < 0 ? 'ruim' : 'neutro'}
      rodape={`${semFolha}competência ${mes} · receita bruta menos o custo dos postos e a parte rateada da estrutura${avisos[0] ? ` · ${avisos[0]}` : ''}${semEmpresa}`}
      atalho={{ para: dre, texto: 'abrir a margem no DRE' }}
    >
      <BarrasHorizontais
        estilo={estilo}
        formatar={formatarCentavos}
        linhas={linhas
          .slice(janela.inicio, janela.fim)
          .map(({ clienteId, receitaCentavos, resultadoCentavos, resultadoPct }) => ({
            rotulo: nomeDoCliente(clienteId) ?? seNaoVeio('clientes', 'cliente removido'),
            valor: Math.abs(resultadoCentavos),
            tom: resultadoCentavos < 0 ? 'ruim' : 'bom',
            apoio:
              receitaCentavos <= 0
                ? '· custo sem nenhuma fatura no mês'
                : `${resultadoCentavos < 0 ? '· de PREJUÍZO ·' : '· de sobra ·'} ${percentualEmTexto(resultadoPct)}`,
          }))}
      />
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
