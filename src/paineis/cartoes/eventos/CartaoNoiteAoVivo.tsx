/*
 * Shows how much of tonight's event staff has checked in, as one gauge for all venues and, outside
 * TV mode, a row per venue. Events and attendance from yesterday and today go through noiteAoVivo,
 * whose per-venue figures are summed for the gauge and reused in the rows. The card disappears
 * without access or venues, and when there is nothing to measure against it explains that instead
 * of showing a percentage.
 */
import { PartyPopper } from 'lucide-react'
import { somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, MotivoDoCartao, TextoApagado, TextoDoTom } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MedidorDoCartao } from '../../quadro/moldura/MedidorDoCartao'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { noiteAoVivo } from './noiteAoVivo'
import { useAgendaDeEventos } from './useAgendaDeEventos'

const TITULO = 'A noite de hoje, ao vivo'
const ATALHO = { para: '/app/eventos-aovivo', texto: 'abrir o painel ao vivo' }

export function CartaoNoiteAoVivo() {
  const { modo, hoje, agora } = usePainel()
  // Yesterday is included because a night that began then may still be running after midnight.
  const { eventos, presencas, foraDoAlcance, leitura, motivo } = useAgendaDeEventos(somarDias(hoje, -1), hoje)
  const { casas, dentroAgora, checkoutsHoje } = noiteAoVivo(eventos, presencas, agora, hoje)
  const janela = useJanelaDaLista(casas.length)
  if (foraDoAlcance) return null
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo="A noite de hoje" icone={<PartyPopper />} leitura={leitura} motivo={motivo} />
  if (!casas.length) return null
  const esperados = somaDe(casas, casa => casa.esperados)
  const chegaram = somaDe(casas, casa => casa.chegaram)
  // Scheduled staff is the preferred base; contracted places are used only when nobody is
  // scheduled in any venue. With 0 scheduled, 8 places and 6 arrivals, the gauge shows 75% and "6
  // de 8", and its label switches to places.
  const deQuantos = esperados || somaDe(casas, casa => casa.vagas)
  const rodape = `${dentroAgora} na casa agora · ${checkoutsHoje} já fizeram check-out · ${casas.length} ${casas.length === 1 ? 'evento' : 'eventos'} em operação`
  // Must come before the division below: with no schedule and no places the base is zero, and the
  // percentage would be NaN or Infinity.
  if (!deQuantos)
    return (
      <MolduraDoCartao titulo={TITULO} icone={<PartyPopper />} rodape={rodape} atalho={ATALHO}>
        <MotivoDoCartao>
          A noite está aberta, mas o evento não tem escala nem vaga cadastrada — não dá para dizer de quantos.
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  const pct = (chegaram / deQuantos) * 100
  // In the rows a shortage always gives 'ruim', whatever the percentage. A venue with no schedule
  // is toned as 100%, since there is no expected number to fall short of, and its fraction shows
  // places instead. The title takes the venue's name only when there is exactly one.
  return (
    <MolduraDoCartao
      titulo={casas.length === 1 ? `Ao vivo: ${casas[0]!.nome}` : TITULO}
      icone={<PartyPopper />}
      tom={tomDoPercentual(pct)}
      rodape={rodape}
      atalho={ATALHO}
    >
      <MedidorDoCartao
        pct={pct}
        rotulo={esperados ? 'da equipe escalada já fez check-in' : 'das vagas contratadas com gente na casa'}
        apoio={`${chegaram} de ${deQuantos}`}
      />
      {modo !== 'tv' &&
        casas.slice(janela.inicio, janela.fim).map(casa => (
          <LinhaDoCartao
            key={casa.id}
            tom={
              casa.cobertura.faltam
                ? 'ruim'
                : tomDoPercentual(casa.esperados ? (casa.chegaram / casa.esperados) * 100 : 100)
            }
          >
            <b>{casa.nome}</b>
            {casa.titulo && <TextoApagado> · {casa.titulo}</TextoApagado>} —{' '}
            <b>
              {casa.chegaram}/{casa.esperados || casa.vagas}
            </b>
            <TextoApagado> com check-in · {casa.dentro} na casa</TextoApagado>
            {casa.cobertura.faltam > 0 && (
              <>
                {' '}
                · <TextoDoTom tom="ruim">{casa.cobertura.frase}</TextoDoTom>
              </>
            )}
          </LinhaDoCartao>
        ))}
      {modo !== 'tv' && <MaisDaLista de={janela} />}
    </MolduraDoCartao>
  )
}
