/*
 * Ranks the venues of the panel's month as horizontal bars. One choice, revenue or number of
 * nights, is made for the whole card and then drives the order, the bar values, their format and
 * the footer, so these must change together. The agenda is read with money included, and the
 * ranking is finished before the window cuts it.
 */
import { Building } from 'lucide-react'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { corDaSerie } from '@/data/ui/graficos/paleta'
import { dinheiroCurto, rankingPorCasa } from '@/eventos/aovivo/bi'
import { periodoDoMes } from '@/eventos/aovivo/periodo'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useAgendaDeEventos } from './useAgendaDeEventos'

const TITULO = 'Casas de show por volume'

export function CartaoCasasPorVolume() {
  const { estilo, hoje } = usePainel()
  const mes = periodoDoMes(hoje)
  const { eventos, presencas, foraDoAlcance, leitura, motivo } = useAgendaDeEventos(mes.de, mes.ate, {
    comDinheiro: true,
  })
  const casas = rankingPorCasa(eventos, presencas, mes)
  // Nights are used when the venues' revenue adds up to nothing. With revenues of 0 and 500 the
  // second venue leads even if it had fewer nights; with 0 and 0 the one with more nights leads.
  const porDinheiro = somaDe(casas, ({ receita }) => receita) > 0
  const volumeDe = (casa: (typeof casas)[number]) => (porDinheiro ? casa.receita : casa.eventos)
  // Sorts in place, before the slice below, so the window starts with the largest. Equal volumes
  // fall back to the name, which keeps the order steady between renders.
  casas.sort((a, b) => volumeDe(b) - volumeDe(a) || compararTexto(a.nome, b.nome))
  const janela = useJanelaDaLista(casas.length)
  if (foraDoAlcance) return null
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<Building />} leitura={leitura} motivo={motivo} />
  if (!casas.length) return null
  // Counts negative margins across all venues, including those outside the visible window.
  const negativas = casas.filter(({ margem }) => margem < 0).length
  // Colours follow the position in the visible slice, not the venue, so the same venue can change
  // colour when the window moves. The side text gives what the bar does not: nights beside
  // revenue, daily shifts beside nights.
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Building />}
      rodape={`${casas.length} casa(s) no mês · ordenado por ${porDinheiro ? 'faturamento' : 'noites'}${negativas ? ` · ${negativas} com margem negativa no período` : ''}`}
      atalho={{ para: '/app/eventos-aovivo', texto: 'abrir a gestão de eventos' }}
    >
      <BarrasHorizontais
        estilo={estilo}
        formatar={porDinheiro ? dinheiroCurto : noites => pluralizar(noites, 'noite', 'noites')}
        linhas={casas.slice(janela.inicio, janela.fim).map((casa, i) => ({
          rotulo: casa.nome,
          valor: volumeDe(casa),
          cor: corDaSerie(i, estilo),
          apoio: porDinheiro ? `· ${casa.eventos} noite(s)` : `· ${casa.diarias} diária(s)`,
        }))}
      />
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
