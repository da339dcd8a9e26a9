/*
 * Lists watched devices whose charge has reached a rung of the environment's battery alert ladder,
 * lowest rung first. The ladder comes from useEscadaDaBateria and the devices from their own
 * collection. Devices are narrowed in steps: watched and not blocked, then reporting a charge,
 * then on a rung. What is left after these steps, together with the ladder's on/off switch,
 * decides the outcome: a notice that alerts are off, a notice that no device reports, no card, or
 * the list.
 */
import { BatteryWarning } from 'lucide-react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import {
  type DegrauDaBateria,
  degrauDaBateria,
  ehVigiado,
  type GravidadeDaBateria,
  gravidadeDoDegrau,
} from '@/ponto/aparelhos/bateria/escada'
import { useEscadaDaBateria } from '@/ponto/aparelhos/bateria/useEscadaDaBateria'
import { nomeDoAparelho } from '@/ponto/aparelhos/central/situacaoDoAparelho'
import { haQuantoTempo } from '@/ponto/aparelhos/tempo'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

const TITULO = 'Bateria dos aparelhos'
const ESCADA = '/app/alertas-bateria'
const VER_A_ESCADA = { para: ESCADA, texto: 'ver a escada de alertas' }

/**
 * The severities baixa and atencao share a tone. The Record type demands an entry here whenever a
 * severity is added.
 */
const TOM_DA_GRAVIDADE: Readonly<Record<GravidadeDaBateria, TomDoGrafico>> = {
  ok: 'neutro',
  baixa: 'atencao',
  atencao: 'atencao',
  critica: 'ruim',
}
const tomDe = (degrau: DegrauDaBateria): TomDoGrafico => TOM_DA_GRAVIDADE[gravidadeDoDegrau(degrau)]

export function CartaoBateriaDosAparelhos() {
  const { agora } = usePainel()
  const { escada, ...daEscada } = useEscadaDaBateria()
  const aparelhos = useColecaoConferida('aparelhos')
  // Sem os ajustes vale a escada padrão, mas não antes de se saber que não os há.
  const estado = estadoDasLeituras(aparelhos, { carregando: daEscada.carregando })
  // Comparing with true keeps the devices where bloqueado is absent.
  const vigiados = aparelhos.data.filter(aparelho => ehVigiado(aparelho) && aparelho.bloqueado !== true)
  // The typeof test keeps a charge of 0, which a truthiness test would drop.
  const informam = vigiados.filter(({ bateria }) => typeof bateria === 'number')
  // flatMap filters and attaches the rung in one pass, so degrau is known to be present
  // afterwards. The lower rung goes first, then the lower charge: on the same rung, 12% comes
  // before 18%.
  const baixos = informam
    .flatMap(aparelho => {
      const bateria = aparelho.bateria!
      const degrau = degrauDaBateria(escada, bateria, aparelho.carregando)
      return degrau ? [{ ...aparelho, bateria, degrau }] : []
    })
    .sort((a, b) => a.degrau.pct - b.degrau.pct || a.bateria - b.bateria)
  const janela = useJanelaDaLista(baixos.length)
  if (estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<BatteryWarning />}
        leitura={estado}
        motivo="não consegui ler os aparelhos deste ambiente (permissão ou conexão) — nenhum número aqui seria verdadeiro"
      />
    )
  // Tested after the reading check, since the ladder may still be the default one while its
  // settings load.
  if (!escada.ativo)
    return (
      <MolduraDoCartao titulo={TITULO} icone={<BatteryWarning />} atalho={{ para: ESCADA, texto: 'ligar os alertas' }}>
        <MotivoDoCartao>
          os alertas de bateria estão DESLIGADOS neste ambiente: ninguém está sendo avisado, e o painel não tem régua
          para aplicar. Administração → Alertas de Bateria.
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  const [pior] = baixos
  if (!pior) {
    // No card when nothing is watched, or when some device reports and none is low. With 5 watched
    // and 0 reporting the notice below appears; with 5 watched, 2 reporting and none low, nothing
    // does.
    if (!vigiados.length || informam.length) return null
    return (
      <MolduraDoCartao titulo={TITULO} icone={<BatteryWarning />} atalho={VER_A_ESCADA}>
        <MotivoDoCartao>
          nenhum dos {vigiados.length} aparelho(s) vigiado(s) informa a carga — iPhone e navegador de computador não
          publicam bateria, e sem isso não há como prever o silêncio deles.
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  }
  // map returns a new array, so the sort does not reorder escada.niveis. Rungs 10 and 20 print as
  // 20% / 10%.
  const degraus = escada.niveis.map(({ pct }) => pct).sort((a, b) => b - a)
  return (
    <MolduraDoCartao
      titulo={`${baixos.length} aparelho(s) com bateria baixa`}
      icone={<BatteryWarning />}
      tom={tomDe(pior.degrau)}
      rodape={`${baixos.length} de ${informam.length} aparelho(s) que informam carga · degraus deste ambiente: ${degraus.join('% / ')}% · quem está no carregador não entra`}
      atalho={VER_A_ESCADA}
    >
      {baixos.slice(janela.inicio, janela.fim).map(aparelho => (
        <LinhaDoCartao key={aparelho.id} tom={tomDe(aparelho.degrau)}>
          <b>{nomeDoAparelho(aparelho)}</b>
          <TextoApagado> · {aparelho.modelo || aparelho.plataforma || 'modelo não informado'}</TextoApagado> —{' '}
          <b>{aparelho.bateria}</b>%<TextoApagado> · {haQuantoTempo(aparelho.bateriaEm, agora)}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
