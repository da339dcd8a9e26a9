/*
 * Draws one account of the list: its address, a badge for its state, the last failure and the
 * areas it sends for. The badge and the failure text both read the same health record, so they
 * agree on when there is an error.
 */
import type { ReactNode } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import type { SaudeDoRemetente } from '../tipos'

interface Props {
  nome: string
  email: string
  subtitulo?: string
  conectada: boolean
  saude?: SaudeDoRemetente | undefined
  /** Os nomes das áreas que saem por ela. */
  areas: readonly string[]
  acoes?: ReactNode
}

/**
 * Not being connected outranks the health record. A connected account with no record yet shows the
 * same badge as one without an error.
 */
function SeloDaConta({ conectada, saude }: Pick<Props, 'conectada' | 'saude'>) {
  if (!conectada) return <Selo tom="atencao">Não conectada</Selo>
  return saude?.situacao === 'erro' ? <Selo tom="grave">Com erro</Selo> : <Selo tom="ok">Conferida</Selo>
}

export function LinhaDoRemetente({ nome, email, subtitulo, conectada, saude, areas, acoes }: Props) {
  // With both parts it reads "Caixa" caixa@x, quotes included; without a name, just the address. A
  // name without an address gives an empty string, and the subtitle then moves up to the heading
  // instead of being shown below it.
  const endereco = [nome && email ? `"${nome}"` : '', email].filter(Boolean).join(' ')
  // The final full stop of the reason is cut because the sentence adds its own.
  return (
    <li className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2 py-3">
      <div className="min-w-0 flex-1 basis-72 text-sm">
        <p className="flex flex-wrap items-center gap-2">
          <span className="min-w-0 font-medium break-words text-slate-900">{endereco || subtitulo}</span>
          <SeloDaConta conectada={conectada} saude={saude} />
        </p>
        {endereco && subtitulo && <p className="text-xs text-slate-600">{subtitulo}</p>}
        {saude?.situacao === 'erro' && (
          <p className="mt-1 text-red-700">
            {`Última falha ${dataHoraBr(saude.em)}: ${saude.motivo.replace(/\.$/, '')}. Gere uma nova senha de app e use "Trocar senha".`}
          </p>
        )}
        {conectada && (
          <p className="mt-1 text-slate-600">{`Envia: ${areas.join(', ') || 'nenhuma área ainda (escolha abaixo)'}`}</p>
        )}
      </div>
      {acoes && <div className="flex flex-wrap gap-2">{acoes}</div>}
    </li>
  )
}
