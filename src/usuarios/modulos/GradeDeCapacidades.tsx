/*
 * Lays out capabilities as a grid of switches, each on when it is marked sempre, locked through
 * travado, or held according to tem. A sempre item is only disabled, while a locked one also
 * passes origem, so that BotaoDeLigar can say where the right comes from.
 */
import type { Capacidade } from '@/sessao/permissoes/abas'
import { BotaoDeLigar } from './BotaoDeLigar'
import type { CorDaCaixa } from './cores'

interface Props {
  caps: readonly Capacidade[]
  tem: (key: string) => boolean
  toggle: (key: string) => void
  cor: CorDaCaixa
  travado?: (key: string) => boolean
  origem?: string
}

const nadaTravado = () => false

export const GradeDeCapacidades = ({ caps, tem, toggle, cor, travado = nadaTravado, origem = 'do grupo' }: Props) => (
  <div className="grid gap-2 sm:grid-cols-2">
    {caps.map(({ key, rotulo, ajuda, sempre }) => (
      <BotaoDeLigar
        key={key}
        cor={cor}
        titulo={rotulo}
        ajuda={ajuda}
        preso={sempre}
        travadoPor={travado(key) ? origem : undefined}
        ligado={sempre || travado(key) || tem(key)}
        onClick={() => toggle(key)}
      />
    ))}
  </div>
)
