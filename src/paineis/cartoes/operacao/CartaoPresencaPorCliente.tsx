/*
 * Ranks the clients by presence, worst first, and draws one bar for each client in the visible
 * window of the list. The same sorted list feeds the window, the bars, the client count and the
 * colour of the frame, so its order must be settled before any of them reads it.
 */
import { Building2 } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

const TITULO = 'Presença por cliente'

export function CartaoPresencaPorCliente() {
  const { aoVivo, leitura, estilo } = usePainel()
  // The filter returns a new array, so the in-place sort leaves the panel's own list alone. Equal
  // percentages put the larger client first: 50% of 8 people comes before 50% of 2.
  const clientes = (aoVivo?.clientes ?? [])
    .filter(({ esperadosAteAgora }) => esperadosAteAgora > 0)
    .sort((a, b) => a.pct - b.pct || b.esperadosAteAgora - a.esperadosAteAgora)
  // The hook has to run on every render, so it stands before the early returns and receives 0
  // while there is no reading.
  const janela = useJanelaDaLista(clientes.length)
  if (!aoVivo) return <CartaoSemLeitura titulo={TITULO} icone={<Building2 />} leitura={leitura} />
  const [pior] = clientes
  if (!pior) return null
  const { bateram, esperadosAteAgora } = aoVivo.geral
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Building2 />}
      tom={tomDoPercentual(pior.pct)}
      rodape={`${pluralizar(clientes.length, 'contratante', 'contratantes')} com gente esperada até agora · ${bateram} de ${esperadosAteAgora} bateram no total`}
      atalho={{ para: '/app/ponto-tempo-real', texto: 'abrir cliente a cliente' }}
    >
      <BarrasHorizontais
        estilo={estilo}
        maximo={100}
        formatar={valor => `${valor}%`}
        linhas={clientes.slice(janela.inicio, janela.fim).map(cliente => ({
          rotulo: cliente.clienteNome,
          valor: cliente.pct,
          apoio: `${cliente.bateram}/${cliente.esperadosAteAgora}`,
          tom: tomDoPercentual(cliente.pct),
        }))}
      />
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
