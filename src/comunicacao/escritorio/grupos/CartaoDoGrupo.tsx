/*
 * Draws one WhatsApp group as a card: a header button with badges and counts, and, when open, the
 * details with the group's actions. Opening is controlled by the parent through aberto and
 * aoAbrir, while the group, its audience and the connector state come in as props. Changes to the
 * group are not made here: they are sent as requests that the office computer carries out later,
 * so the card shows a new state only when the props bring it.
 */
import { ChevronDown, Copy, Link2, MessageCircle } from 'lucide-react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { idDaConversaDoGrupo } from '../../conversas/conversaNaCaixa'
import { chamarAcaoDoConector } from '../conexao/chamarAcaoDoConector'
import type { EstadoDoConector, GrupoDoWhatsAppQr } from '../tipos'
import { contarConvidados, naoEntraram } from '../waQrMotor/convidados'
import type { publicoDoGrupo } from '../waQrMotor/publico'
import { estadoDoReserva } from '../waQrMotor/reserva'
import { reenviarAQuemNaoEntrou } from './acoesDoGrupo'
import { ForaDoGrupo } from './ForaDoGrupo'
import { ListaDeConvidados } from './ListaDeConvidados'

interface Props {
  grupo: GrupoDoWhatsAppQr
  /**
   * Taken from the function's own return type, so a change in the audience calculation shows up
   * here at compile time.
   */
  publico: ReturnType<typeof publicoDoGrupo>
  aberto: boolean
  aoAbrir: () => void
  /**
   * Null is accepted: the reserve button is then not offered, and ForaDoGrupo receives no invite
   * rhythm.
   */
  conector: EstadoDoConector | null
  /**
   * Holds the keys found in convidado.chave, which is what ListaDeConvidados looks up in it.
   */
  pediramSair: ReadonlySet<string>
  aoAbrirConversa: (conversaId: string) => void
}

/**
 * Shows the state of the reserve number and offers to promote it only when that can lead
 * somewhere: the group has a jid, the connector has a reserve, the reserve is not already ok and
 * no request is pending.
 */
function Reserva({ grupo, conector }: Pick<Props, 'grupo' | 'conector'>) {
  const { gravar, gravando } = useGravacao()
  const { estado, texto } = estadoDoReserva(grupo.reserva)
  // While a request is pending the button disappears, so the same promotion is not queued again
  // from here.
  const naFila = grupo.reserva?.estado === 'pendente'
  return (
    <p className="flex flex-wrap items-center gap-x-3 gap-y-1 text-slate-700">
      {texto}
      {grupo.jid && conector?.reserva && estado !== 'ok' && !naFila && (
        <Botao
          variante="escritorio"
          disabled={gravando}
          onClick={() =>
            gravar(async () => {
              await chamarAcaoDoConector('promoverReserva', { grupoId: grupo.id })
              // The text speaks of the queue because the call returns before the office computer
              // has acted.
              return 'Pedido na fila do computador do escritório.'
            })
          }
        >
          Colocar o reserva como administrador
        </Botao>
      )}
    </p>
  )
}

/**
 * Body of the open card. Each button depends on what the group already has: the conversation needs
 * a jid, copying needs a link, and resending needs at least one person who has not joined.
 */
function Detalhes({ grupo, publico, conector, pediramSair, aoAbrirConversa }: Omit<Props, 'aberto' | 'aoAbrir'>) {
  const notificar = useToast()
  const { gravar, gravando } = useGravacao()
  const { link, jid, problema } = grupo
  // This number labels the button and is handed on to the resend action. It can be higher than
  // what ends up queued: someone who asked to leave still counts here but gets no new invite.
  const aReenviar = naoEntraram(grupo.convidados).length
  const copiar = async () => {
    // The empty fallback only satisfies the type, since the copy button is drawn only when there
    // is a link.
    const copiou = await copiarTexto(link ?? '')
    // Copying can be refused by the browser, so the result is checked before success is announced.
    notificar(copiou ? 'Link copiado.' : 'O navegador não deixou copiar o link.', copiou ? undefined : 'error')
  }
  return (
    <div className="flex flex-col gap-4 border-t border-slate-200 px-4 py-3 text-sm">
      {problema && <Aviso>{problema}</Aviso>}
      {grupo.descricao && <p className="whitespace-pre-wrap text-slate-700">{grupo.descricao}</p>}
      <div className="flex flex-wrap gap-2">
        {jid && (
          <Botao
            variante="secundario"
            icone={<MessageCircle aria-hidden size={16} />}
            onClick={() => aoAbrirConversa(idDaConversaDoGrupo(jid))}
          >
            Abrir a conversa
          </Botao>
        )}
        {link && (
          <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={copiar}>
            Copiar o link
          </Botao>
        )}
        <Botao
          variante="secundario"
          icone={<Link2 aria-hidden size={16} />}
          disabled={gravando}
          onClick={() =>
            gravar(async () => {
              await chamarAcaoDoConector('renovarLink', { grupoId: grupo.id })
              return 'Pedido na fila do computador do escritório.'
            }, 'renovar o link')
          }
        >
          Renovar link
        </Botao>
        {aReenviar > 0 && (
          <Botao
            variante="secundario"
            disabled={gravando}
            onClick={() => gravar(() => reenviarAQuemNaoEntrou(grupo, aReenviar), 'reenviar os convites')}
          >
            Reenviar a quem não entrou ({aReenviar})
          </Botao>
        )}
      </div>
      <Reserva grupo={grupo} conector={conector} />
      {publico.faltam.length > 0 && (
        <section>
          <h4 className="mb-1 font-semibold text-slate-900">
            Combinam com o grupo e não estão nele ({publico.faltam.length})
          </h4>
          <ForaDoGrupo grupo={grupo} faltam={publico.faltam} ritmo={conector?.ritmo} />
        </section>
      )}
      <section>
        <h4 className="mb-1 font-semibold text-slate-900">Convidados</h4>
        <ListaDeConvidados grupo={grupo} pediramSair={pediramSair} />
      </section>
    </div>
  )
}

/**
 * Detalhes is mounted only while the card is open. Closing it discards local state below, such as
 * the result of the last round of invites in ForaDoGrupo.
 */
export function CartaoDoGrupo({ aberto, aoAbrir, ...resto }: Props) {
  // Reading these two from resto, rather than from the parameters, keeps them inside it for the
  // spread into Detalhes.
  const { grupo, publico } = resto
  const contas = contarConvidados(grupo.convidados)
  // Counts of zero become false and are filtered out before joining: naFila 2 with erros 0 adds "2
  // na fila" and nothing about errors. The first entry has no such condition, so a group with
  // nobody in it still says so.
  const resumo = [
    pluralizar(contas.noGrupo, 'pessoa no grupo', 'pessoas no grupo'),
    contas.naFila > 0 && `${contas.naFila} na fila`,
    contas.erros > 0 && `${contas.erros} sem sair`,
    contas.fora > 0 && `${contas.fora} de fora`,
    contas.sairam > 0 && pluralizar(contas.sairam, 'saiu', 'saíram'),
  ]
  // A missing jid marks a group that is not ready: with a problem recorded the badge reads "Não
  // criado", otherwise "Sendo criado". Once there is a jid neither appears, and a later problem
  // shows only in the details.
  return (
    <li className="cartao p-0">
      <button
        type="button"
        aria-expanded={aberto}
        onClick={aoAbrir}
        className="flex w-full items-center gap-3 px-4 py-3 text-left"
      >
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <span className="font-medium text-slate-900">{grupo.nome}</span>
            {!grupo.jid && (
              <Selo tom={grupo.problema ? 'grave' : 'aCaminho'}>{grupo.problema ? 'Não criado' : 'Sendo criado'}</Selo>
            )}
            {grupo.modo === 'automatico' && <Selo tom="info">Manda o link sozinho</Selo>}
            {publico.novos > 0 && (
              <Selo tom="atencao">{pluralizar(publico.novos, 'pessoa nova fora', 'pessoas novas fora')}</Selo>
            )}
          </span>
          <span className="text-xs text-slate-600">{resumo.filter(Boolean).join(' · ')}</span>
        </span>
        <ChevronDown
          aria-hidden
          size={18}
          className={aberto ? 'shrink-0 rotate-180 text-slate-500' : 'shrink-0 text-slate-500'}
        />
      </button>
      {aberto && <Detalhes {...resto} />}
    </li>
  )
}
