/*
 * Turns one device and its context into a status badge, a version text and a battery reading, used
 * in table cells and in the detail drawer. The status and version rules come from
 * situacaoDoAparelho and the battery grade from leituraDaBateria; what is decided here is wording,
 * colour and icon.
 */
import { BatteryCharging, BatteryMedium, BatteryWarning } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import type { ManifestoDosApps } from '@/shell/linkDoApk'
import { versaoDaPagina } from '@/shell/sessao/versao'
import { type AlertasDeBateria, leituraDaBateria } from '../bateria/escada'
import { quandoFoi } from '../tempo'
import { cascaAtrasada, ehAplicativo, situacaoDoAparelho, textoDoConteudo } from './situacaoDoAparelho'

/** O aparelho e aquilo contra o que ele se julga. */
export interface AparelhoNaCentral {
  aparelho: Aparelho
  escada: AlertasDeBateria
  /**
   * With null, cascaAtrasada reports no device as outdated.
   */
  manifesto: ManifestoDosApps | null
  /**
   * Passed in rather than read from the clock, so the cells of one render are judged at the same
   * instant.
   */
  agora: number
}

export const LinhaDeBaixo = ({ children }: { children: string }) => (
  <span className="block truncate text-xs font-normal text-slate-600">{children}</span>
)

export function SeloDaSituacao({ aparelho, agora }: AparelhoNaCentral) {
  // The exit time joins the label just for 'Saiu', and a leading 'hoje ' is cut from it to keep
  // the badge short.
  const { rotulo, tom, detalhe } = situacaoDoAparelho(aparelho, agora)
  return (
    <Selo tom={tom} title={detalhe}>
      {rotulo === 'Saiu' ? `Saiu ${quandoFoi(aparelho.sessaoEncerradaEm, agora).replace(/^hoje /, '')}` : rotulo}
    </Selo>
  )
}

export const VersaoDoAparelho = ({ aparelho, manifesto }: AparelhoNaCentral) => (
  <>
    {cascaAtrasada(aparelho, manifesto) ? (
      <span title={`Casca ${manifesto?.versionName} disponível`} className="text-amber-800">
        {aparelho.versaoApp}
        <span className="block text-xs">desatualizada</span>
      </span>
    ) : ehAplicativo(aparelho) ? (
      aparelho.versaoApp
    ) : (
      'Navegador'
    )}
    <LinhaDeBaixo>{textoDoConteudo(aparelho, versaoDaPagina())}</LinhaDeBaixo>
  </>
)

const COR_DA_GRAVIDADE = { ok: '', baixa: 'text-amber-800', atencao: 'text-amber-800', critica: 'text-red-700' }

interface PropsDaBateria extends Omit<AparelhoNaCentral, 'manifesto'> {
  /** Sem as palavras: só a cor e a dica dizem que a leitura é velha. */
  compacta?: boolean
}

export function BateriaDoAparelho({ aparelho, escada, agora, compacta }: PropsDaBateria) {
  const leitura = leituraDaBateria(aparelho, escada, agora)
  if (!leitura) return '—'
  const { pct, carregando, velha, gravidade } = leitura
  // Charging is tested first because it also grades as 'ok'. So does a stale reading, which is why
  // an old 3% off the charger gets the plain battery icon.
  const Icone = carregando ? BatteryCharging : gravidade === 'ok' ? BatteryMedium : BatteryWarning
  // Staleness wins over charging for the colour. A fresh reading off the charger gives a one-item
  // array, leaving dica undefined and the span without a tooltip.
  const [cor, dica] = velha
    ? ['text-slate-500', 'Leitura antiga demais para valer (mais de 30 min)']
    : carregando
      ? ['text-emerald-700', 'Na tomada']
      : [COR_DA_GRAVIDADE[gravidade]]
  return (
    <span title={dica} className={juntarClasses('inline-flex items-center gap-1 tabular-nums', cor)}>
      <Icone aria-hidden size={16} />
      {pct}%{velha && !compacta && ' · antiga'}
    </span>
  )
}
