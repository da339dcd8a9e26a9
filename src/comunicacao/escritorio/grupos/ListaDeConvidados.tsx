/*
 * Lists a group's invited people by name, each with their invite situation and, where the rules
 * allow, a button to send the invite again. The decision is left to podeReenviarConvite, which
 * receives the link, the current time and whether the person asked to leave.
 */
import { useAgora } from '@/data/calendario/useAgora'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import type { ConvidadoDoGrupo, GrupoDoWhatsAppQr, SituacaoDoConvidado } from '../tipos'
import { chaveDoConvidado, noGrupo, podeReenviarConvite, rotulosDoConvidado } from '../waQrMotor/convidados'
import { reenviarAUm } from './acoesDoGrupo'

/**
 * Only situations that need attention have a colour; the others fall back to grey.
 */
const COR: Partial<Record<SituacaoDoConvidado, string>> = {
  erro: 'text-red-700',
  incerta: 'text-red-700',
  fora: 'text-amber-800',
}

export function SituacaoPorExtenso({ convidado }: { convidado: ConvidadoDoGrupo }) {
  const { final, situacao, motivo, saiuEm, ultimoEnvioOrigem } = convidado
  // Being in the group is tested first, so the date of leaving adds "entrou e saiu" only for
  // someone who is not in it now.
  return (
    <span className={juntarClasses('text-xs', COR[situacao] ?? 'text-slate-600')}>
      {final} · {rotulosDoConvidado[situacao]}
      {motivo && ` — ${motivo}`}
      {noGrupo(convidado) ? ' · no grupo' : saiuEm && ' · entrou e saiu'}
      {ultimoEnvioOrigem === 'automatico' && ' · convite automático'}
    </span>
  )
}

interface Props {
  grupo: GrupoDoWhatsAppQr
  pediramSair: ReadonlySet<string>
}

export function ListaDeConvidados({ grupo, pediramSair }: Props) {
  const { gravar, gravando } = useGravacao()
  const agoraMs = useAgora()
  // Object.values returns a new array, so sorting it in place leaves the group received as a prop
  // untouched.
  const convidados = Object.values(grupo.convidados).sort((a, b) => compararTexto(a.nome, b.nome))
  return (
    <ul className="divide-y divide-slate-100">
      {convidados.map(convidado => {
        // This key identifies the row and the resend request. The lookup in pediramSair uses the
        // convidado.chave field instead, so the two should not be swapped.
        const chave = chaveDoConvidado(convidado)
        const momento = { temLink: !!grupo.link, agoraMs, saiu: pediramSair.has(convidado.chave) }
        return (
          <li key={chave} className="flex items-center gap-3 py-1.5 text-sm">
            <span className="min-w-0 flex-1">
              <span className="block text-slate-900">{convidado.nome}</span>
              <SituacaoPorExtenso convidado={convidado} />
            </span>
            {podeReenviarConvite(convidado, momento).pode && (
              <button
                type="button"
                disabled={gravando}
                onClick={() => gravar(() => reenviarAUm(grupo.id, chave), 'reenviar o convite')}
                className="alvo px-2 text-sm font-medium text-marca-700 hover:underline disabled:opacity-50"
              >
                reenviar
              </button>
            )}
          </li>
        )
      })}
    </ul>
  )
}
