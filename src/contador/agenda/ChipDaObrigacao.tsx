/*
 * Shows the situation of an obligation as a seal with a tone, an icon and the shared label.
 */
import { Ban, Check, Clock, type LucideIcon, Paperclip, TriangleAlert } from 'lucide-react'
import { SITUACOES_DA_OBRIGACAO, type SituacaoDaObrigacao } from '@/data/base/agenda'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'

const APARENCIAS: Partial<Record<SituacaoDaObrigacao, [Tom, LucideIcon]>> = {
  vencida: ['grave', TriangleAlert],
  feita: ['ok', Check],
  comprovante_anexado: ['ok', Paperclip],
  nao_se_aplica: ['neutro', Ban],
}

export function ChipDaObrigacao({ s }: { s: SituacaoDaObrigacao }) {
  // A situation without an entry above, such as "a_fazer" or "substituida", falls back to the
  // neutral tone and the clock.
  const [tom, Icone] = APARENCIAS[s] ?? ['neutro', Clock]
  return (
    <Selo tom={tom} semPonto>
      <Icone aria-hidden size={12} className="mr-1 inline align-[-1px]" />
      {SITUACOES_DA_OBRIGACAO[s]}
    </Selo>
  )
}
