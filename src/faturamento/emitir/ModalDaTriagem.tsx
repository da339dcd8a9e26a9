/*
 * Asks for a written reason before an invoice held by the audit may go out. Depending on the
 * approval rules, confirming either releases it at once through the caller's function or sends a
 * request for someone else to decide. Both paths run through the same saving hook, and the dialog
 * closes only when it reports success. If a request for the same key already exists, the dialog
 * shows its state instead of the form.
 */
import { type ReactNode, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { alvoDaChave, idDoPedidoDoFaturamento, precisaDeAprovacao } from '../aprovar/alcadaDoFaturamento'
import { pedirAprovacaoDoFaturamento } from '../aprovar/pedidos'
import type { NovoPedidoDoFaturamento } from '../aprovar/tipos'
import type { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import type { AchadoDaAuditoria, LiberacaoDaTriagem } from '../tipos'
import { MINIMO_JUSTIFICATIVA_DA_TRIAGEM, registroDeLiberacao, validarJustificativaDaTriagem } from './liberacao'

/**
 * The action, the target id and the reason are left out because the dialog fills them in itself;
 * chave identifies the invoice in their place.
 */
export type AlvoDaTriagem = Omit<NovoPedidoDoFaturamento, 'acao' | 'alvoId' | 'motivo'> & { chave: string }

export type ControlesDaTriagem = Pick<ReturnType<typeof useControlesDoFaturamento>, 'alcadaBruta' | 'pedidos' | 'quem'>

interface Props {
  aberto: boolean
  achados: readonly AchadoDaAuditoria[]
  resumo?: ReactNode
  alvo: AlvoDaTriagem | null | undefined
  controles: ControlesDaTriagem
  /** Um texto de volta é a falha: a janela o mostra e continua aberta. */
  aoLiberar: (registro: LiberacaoDaTriagem) => unknown
  aoFechar: () => void
  rotuloLiberar?: string
  /** A justificativa com que abre, para se confirmar ou mudar. */
  jaEscrita?: string
  /**
   * Called after a successful release or request, so the caller can keep the text and hand it back
   * through jaEscrita.
   */
  aoJustificar?: (justificativa: string) => void
}

/**
 * The inner component exists only while open, and its key is the target's. Closing, or switching
 * to another invoice, therefore discards the typed reason and the error.
 */
export const ModalDaTriagem = ({ aberto, alvo, ...resto }: Props) =>
  aberto && alvo ? <Triagem key={alvo.chave} alvo={alvo} {...resto} /> : null

function Triagem(props: Omit<Props, 'aberto'> & { alvo: AlvoDaTriagem }) {
  const { achados, resumo, controles, aoLiberar, aoFechar, rotuloLiberar = 'Liberar e emitir', jaEscrita = '' } = props
  // The key is split off so that the rest can be spread into the request without it as a loose
  // field.
  const { chave, ...alvo } = props.alvo
  const { quem, pedidos, alcadaBruta } = controles
  const [justificativa, setJustificativa] = useState(jaEscrita)
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura, mostrarErro: setErro })
  const { precisa } = precisaDeAprovacao('liberar-triagem', alvo, alcadaBruta)
  // The id is derived from action and key, so asking again about the same invoice finds the
  // earlier request.
  const pedido = pedidos.find(({ id }) => id === idDoPedidoDoFaturamento('liberar-triagem', chave))

  async function liberar() {
    const registro = { achados, justificativa, por: quem.nome, porUid: quem.uid, em: agoraEmISO() }
    const falha = await aoLiberar(registroDeLiberacao(registro))
    // The caller reports failure by returning a text. Throwing it makes the saving hook treat it
    // like any other error, which keeps the dialog open; any value other than a non-empty string
    // counts as success.
    if (falha && typeof falha === 'string') throw new Error(falha)
    return ''
  }

  async function pedir() {
    // The request stores the texts of the findings, so that the approver sees what was found at
    // the time of asking. They are added to the data the target already brings.
    const dados = { ...alvo.dados, chave, achados: achados.map(({ texto }) => texto) }
    // The target is spread first, so its own dados gives way to the extended one built above.
    await pedirAprovacaoDoFaturamento(
      { ...alvo, acao: 'liberar-triagem', alvoId: alvoDaChave(chave), motivo: justificativa, dados },
      quem,
    )
    return 'Pedido de liberação enviado — quem aprovar emite a fatura pela fila "Aguardando aprovação".'
  }

  async function confirmar() {
    const feito = precisa ? gravar(pedir, 'o pedido de aprovação') : gravar(liberar, 'a liberação')
    // On failure the dialog stays as it is, with the reason still typed and ready for another try.
    if (!(await feito)) return
    // Runs before closing, so the caller has the final text by the time the dialog goes away.
    props.aoJustificar?.(justificativa)
    aoFechar()
  }

  return (
    <Janela
      open
      title="Em triagem — confira antes de emitir"
      aoFechar={aoFechar}
      footer={pedido && <BotaoCancelar>Voltar</BotaoCancelar>}
      sair="Voltar"
      principal={
        !pedido && {
          rotulo: precisa ? 'Pedir aprovação' : rotuloLiberar,
          fazendo: 'Gravando…',
          gravando,
          disabled: !!validarJustificativaDaTriagem(justificativa),
          aoClicar: confirmar,
        }
      }
    >
      <div className="space-y-4 text-sm text-slate-700">
        {resumo && <div>{resumo}</div>}
        <Aviso>
          <p className="font-semibold">O que a auditoria achou</p>
          <ul className="mt-1 list-disc space-y-1 pl-4">
            {achados.map(({ texto }) => (
              <li key={texto}>{texto}</li>
            ))}
          </ul>
        </Aviso>
        {pedido ? (
          <Aviso gravidade="info">
            {pedido.status === 'pendente'
              ? `Já existe um pedido de liberação desta fatura, de ${pedido.porNome}, aguardando outra pessoa aprovar.`
              : `Aprovado por ${pedido.decididoPorNome} — quem aprovou emite pela fila "Aguardando aprovação".`}
          </Aviso>
        ) : (
          <CampoForm
            label="Por que pode sair assim? (fica gravado na fatura)"
            hint={
              precisa
                ? 'Neste ambiente, liberar fatura em triagem precisa da aprovação de OUTRA pessoa (a alçada do faturamento). Ninguém aprova o próprio pedido.'
                : `Pelo menos ${MINIMO_JUSTIFICATIVA_DA_TRIAGEM} letras. Seu nome e a hora vão junto.`
            }
          >
            <CaixaDeTexto
              value={justificativa}
              maxLength={2_000}
              placeholder="Ex.: o contrato ganhou um posto novo em setembro (aditivo nº 3)."
              aoMudar={setJustificativa}
            />
          </CampoForm>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
