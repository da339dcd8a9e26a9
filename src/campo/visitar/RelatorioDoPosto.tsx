/*
 * Offers the report actions for one post and shows their progress and failure. The work and its
 * state live in the relatorios object handed in by the parent, which every post's card shares;
 * this component picks out its own post by postoId. The result of a click therefore comes back
 * through andamento, falhas and envioDe, not through the handlers, whose promises are dropped.
 */
import { FileText, Link, Mail } from 'lucide-react'
import { Botao } from '@/data/ui/pagina/Botao'
import type { RelatoriosDaRota } from '../acompanhar/relatorio/useRelatoriosDaRota'
import { type ParadaDaRota, podeEnviarRelatorio, type VisitaAoPosto } from './visitaEstado'

/**
 * Indexed by andamento.passo, so a new step needs its text here.
 */
const PASSOS = { abrindo: 'Montando…', pdf: 'Gerando o PDF…', envio: 'Enviando…', link: 'Pegando o link…' }

interface Props {
  parada: ParadaDaRota
  visita: VisitaAoPosto | undefined
  relatorios: RelatoriosDaRota
}

/** O que se faz com o relatório de um posto, do telefone. */
export function RelatorioDoPosto({ parada, visita, relatorios }: Props) {
  const { abrir, enviar, passarOLink, envioDe, andamento, falhas } = relatorios
  const { postoId } = parada
  // Decides two buttons: a last sending that went well turns "Enviar" into "Reenviar", and sharing
  // appears only once temLink is set.
  const envio = envioDe(postoId)
  const falha = falhas[postoId]
  // Any report under way disables the buttons of every post, since andamento is shared; the
  // progress text, though, appears only under the post it belongs to.
  const comum = { variante: 'secundario', disabled: !!andamento } as const
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <Botao {...comum} icone={<FileText aria-hidden size={16} />} onClick={() => void abrir(parada)}>
          Relatório
        </Botao>
        {podeEnviarRelatorio(visita).pode && (
          <Botao {...comum} icone={<Mail aria-hidden size={16} />} onClick={() => void enviar(parada)}>
            {envio?.ultimo?.ok ? 'Reenviar ao cliente' : 'Enviar ao cliente'}
          </Botao>
        )}
        {envio?.temLink && (
          <Botao {...comum} icone={<Link aria-hidden size={16} />} onClick={() => void passarOLink(parada)}>
            Compartilhar o link
          </Botao>
        )}
      </div>
      {andamento?.postoId === postoId && (
        <p role="status" className="text-sm text-slate-600">
          {PASSOS[andamento.passo]}
        </p>
      )}
      {falha && <p className="text-sm text-red-700">{falha}</p>}
    </div>
  )
}
