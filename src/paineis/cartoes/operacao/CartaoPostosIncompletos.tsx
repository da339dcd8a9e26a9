import { UserX } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado, TextoDoTom } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

export function CartaoPostosIncompletos() {
  const { aoVivo, hoje, leitura, modo, estilo } = usePainel()
  const comLacuna = aoVivo?.postosComLacuna ?? []
  const janela = useJanelaDaLista(comLacuna.length)
  if (!aoVivo) return <CartaoSemLeitura titulo="Postos incompletos" icone={<UserX />} leitura={leitura} />
  if (!comLacuna.length) return null
  const { bateram, esperadosAteAgora, pct, justificados } = aoVivo.geral
  // De longe lê-se a barra: a mais curta vem primeiro.
  const postos = modo === 'tv' ? comLacuna.toSorted((a, b) => a.pct - b.pct) : comLacuna
  const naJanela = postos.slice(janela.inicio, janela.fim)
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(comLacuna.length, 'posto incompleto', 'postos incompletos')} agora`}
      icone={<UserX />}
      tom="ruim"
      rodape={[
        `${bateram} de ${esperadosAteAgora} bateram ponto hoje (${pct}%)`,
        justificados > 0 && `${justificados} com falta justificada, fora da conta`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/ponto-tempo-real', texto: 'ver quem é, posto a posto' }}
    >
      {modo === 'tv' ? (
        <BarrasHorizontais
          estilo={estilo}
          maximo={100}
          formatar={valor => `${valor}%`}
          linhas={naJanela.map(posto => ({
            rotulo: posto.postoNome,
            valor: posto.pct,
            tom: tomDoPercentual(posto.pct),
            apoio: `${posto.bateram}/${posto.esperadosAteAgora}${posto.faltando > 0 ? ` · ${posto.faltando} faltando` : ''}`,
          }))}
        />
      ) : (
        naJanela.map(posto => (
          <LinhaDoCartao
            key={posto.postoId}
            tom={posto.faltando > 0 ? 'ruim' : 'atencao'}
            para={linkDoDiaNoPosto(posto.postoId, hoje)}
          >
            <b>{posto.postoNome}</b>
            <TextoApagado> · {posto.clienteNome}</TextoApagado> —{' '}
            <b>
              {posto.bateram}/{posto.esperadosAteAgora}
            </b>
            <TextoApagado> ({posto.pct}%)</TextoApagado>
            {posto.faltando > 0 && <TextoDoTom tom="ruim"> · {posto.faltando} faltando</TextoDoTom>}
            {posto.atrasados > 0 && <TextoDoTom tom="atencao"> · {posto.atrasados} atrasado(s)</TextoDoTom>}
          </LinhaDoCartao>
        ))
      )}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
