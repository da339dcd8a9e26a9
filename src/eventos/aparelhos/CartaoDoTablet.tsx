/*
 * Draws one tablet as a list item: its name and venue, a status badge, and a row of three small
 * readings. It keeps no state; the record, the device paired with it, the battery ladder and the
 * clock come in as props, and a click goes back out through aoAbrir. The badge is decided by
 * situacaoDoTablet, which is given the same agora as the last-seen time and the battery, so the
 * readings on a card describe one instant.
 */
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { AlertasDeBateria } from '@/ponto/aparelhos/bateria/escada'
import { BateriaDoAparelho } from '@/ponto/aparelhos/central/celulas'
import { estaAtivo } from '@/ponto/aparelhos/dispositivo'
import { quandoFoi } from '@/ponto/aparelhos/tempo'
import type { DispositivoPareado } from '@/ponto/tipos'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { situacaoDoTablet } from './situacaoDoTablet'

/**
 * Renders a dt and dd pair, so it belongs inside a dl. The tabular digits keep a value from
 * shifting sideways when its numbers change.
 */
const Medida = ({ rotulo, children }: { rotulo: string; children: ReactNode }) => (
  <div className="min-w-0">
    <dt className="text-xs text-slate-600">{rotulo}</dt>
    <dd className="text-sm tabular-nums">{children}</dd>
  </div>
)

interface Props {
  tablet: DispositivoPareado
  /** O aparelho que se pareou com ele. */
  aparelho: Aparelho | undefined
  escada: AlertasDeBateria
  agora: number
  aoAbrir: () => void
}

export function CartaoDoTablet({ tablet, aparelho, escada, agora, aoAbrir }: Props) {
  // With no paired device, aparelho is undefined: situacaoDoTablet has its own branch for that,
  // and the battery below falls back to a dash.
  const { rotulo, tom, detalhe } = situacaoDoTablet(tablet, aparelho, agora)
  return (
    <li className={juntarClasses('cartao flex flex-col gap-3', !estaAtivo(tablet) && 'apagado grayscale')}>
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1 break-words">
          <h3 className="font-medium text-slate-900">{tablet.nome}</h3>
          <p className="text-sm text-slate-600">{tablet.eventoLocalNome || 'sem casa'}</p>
        </div>
        <BotaoIcone title={`Abrir ${tablet.nome}`} onClick={aoAbrir}>
          <ChevronRight aria-hidden size={18} />
        </BotaoIcone>
      </div>
      <div className="flex flex-wrap gap-2">
        <Selo tom={tom} title={detalhe}>
          {rotulo}
        </Selo>
        {aparelho?.atualizar === true && <Selo tom="atencao">atualização pendente</Selo>}
      </div>
      <dl className="mt-auto grid grid-cols-3 gap-3 border-t border-slate-100 pt-3">
        <Medida rotulo="Visto">{quandoFoi(aparelho?.ultimoAcesso, agora)}</Medida>
        <Medida rotulo="Bateria">
          {aparelho ? <BateriaDoAparelho aparelho={aparelho} escada={escada} agora={agora} compacta /> : '—'}
        </Medida>
        <Medida rotulo="ID">
          <span className="font-mono">{tablet.deviceId || '—'}</span>
        </Medida>
      </dl>
    </li>
  )
}
