/*
 * Lists the live alerts of events from yesterday and today. The agenda hook supplies events and
 * attendance, a settings document supplies the check-out limit, and resumoAoVivoDaNoite turns them
 * into alerts judged against the panel's clock. The card disappears when the agenda is out of
 * reach or there is no alert, and shows a placeholder while a read is pending or has failed.
 */
import { BellRing } from 'lucide-react'
import { somarDias } from '@/data/calendario/dias'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { resumoAoVivoDaNoite, type TipoDoAlertaAoVivo } from '@/eventos/aovivo/eventoAoVivo'
import type { EventosConfig } from '@/eventos/tipos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useAgendaDeEventos } from './useAgendaDeEventos'

/** Casa sem gente é o que não espera até de manhã. */
const TONS: Readonly<Record<TipoDoAlertaAoVivo, TomDoGrafico>> = {
  faltando: 'ruim',
  semSaida: 'atencao',
  foraDaEscala: 'atencao',
}

export function CartaoAlertasDaNoite() {
  const { hoje, agora } = usePainel()
  // The range starts yesterday because a night runs past midnight; with today alone, an event from
  // last night that is still open would lose its alerts.
  const { eventos, presencas, foraDoAlcance, motivo, ...agenda } = useAgendaDeEventos(somarDias(hoje, -1), hoje)
  const ajustes = useDoc('config', 'eventos')
  const leitura = estadoDasLeituras(agenda.leitura, seTiverAcesso(ajustes))
  // With no settings document the limit is undefined and is passed on that way.
  const { minutosCobrancaCheckout } = (ajustes.data as EventosConfig | null) ?? {}
  // Computed even before the reads finish, since the window hook below needs the length and must
  // run before any return.
  const { alertas } = resumoAoVivoDaNoite(eventos, presencas, agora, hoje, minutosCobrancaCheckout)
  const janela = useJanelaDaLista(alertas.length)
  if (foraDoAlcance) return null
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo="Alerta da noite" icone={<BellRing />} leitura={leitura} motivo={motivo} />
  if (!alertas.length) return null
  // A single 'faltando' alert turns the whole frame 'ruim'; with only the other two types it stays
  // 'atencao'. The row key joins event and type, so it stays unique only with at most one alert of
  // each type per event.
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(alertas.length, 'alerta', 'alertas')} na noite`}
      icone={<BellRing />}
      tom={alertas.some(({ tipo }) => TONS[tipo] === 'ruim') ? 'ruim' : 'atencao'}
      rodape="os avisos são dos eventos que já começaram — evento de ontem ainda aberto continua na conta"
      atalho={{ para: '/app/eventos-aovivo', texto: 'ver casa por casa' }}
    >
      {alertas.slice(janela.inicio, janela.fim).map(({ tipo, eventoId, eventoNome, detalhe }) => (
        <LinhaDoCartao key={`${eventoId} ${tipo}`} tom={TONS[tipo]}>
          <b>{eventoNome}</b> — {detalhe}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
