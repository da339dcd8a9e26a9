/*
 * Turns an invoice's state and the user's permissions into a menu of actions, and keeps the one
 * window such an action may open. Direct gestures (send, copy, print, resolve) come from an inner
 * hook and report through toasts; the others put a window component and its invoice in state, or
 * go to the issuing and cancelling hooks. Menu clicks pass through one wrapper that stops on a
 * load error and marks the invoice busy until the action settles. The caller must render
 * `janelas`, or the actions that open windows would show nothing.
 */
import { type ComponentType, useState } from 'react'
import { useImpressaoDepoisDeLer } from '@/comunicacao/publicados/useImpressaoDepoisDeLer'
import { agoraEmISO } from '@/data/calendario/fuso'
import {
  faturaCancelada,
  faturaEmAberto,
  faturaEmitidaOuPaga,
  faturaPaga,
  faturaPrevista,
} from '@/data/empresa/faturas'
import { updateItem } from '@/data/gravacao/itens'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { useToast } from '@/data/ui/avisos/toasts'
import type { AcaoDoMenu } from '@/data/ui/janelas/MenuDeAcoes'
import { entradasDaFatura } from '@/financeiro/demonstrativos/dinheiroDosTitulos'
import { contaDasBaixas } from '@/financeiro/papeis/contaDasBaixas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro, mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useCancelamentoDaFatura } from '../aprovar/useCancelamentoDaFatura'
import { copiarSegundaVia } from '../cobrar/portal/copiarSegundaVia'
import { empresaQueEmite } from '../cobrar/recebimento'
import { useCadastrosDaCobranca } from '../cobrar/useCadastrosDaCobranca'
import { useEnvioAoCliente } from '../cobrar/useEnvioAoCliente'
import { useEmitirPrevista } from '../emitir/useEmitirPrevista'
import { recebidoDaFatura } from '../fatura/dinheiroDaFatura'
import { faturaContestada } from '../fatura/faturaContestada'
import { JanelaDaNotaDeCredito } from '../fatura/JanelaDaNotaDeCredito'
import { comoLista } from '../fatura/leitura'
import { faltaEmitir, foiFaturada } from '../fatura/situacaoDaFatura'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { useTravas } from '../fechamento/useTravas'
import { papelReciboDeRecebimento } from '../papeis/papelReciboDeRecebimento'
import type { Fatura } from '../tipos'
import { JanelaDaContestacao, JanelaDaNotaExterna, JanelaDaPausa, JanelaDoAnexo, JanelaDoEstorno } from './anotacoes'
import { FormularioDaFatura } from './FormularioDaFatura'
import { JanelaDasRetencoes } from './JanelaDasRetencoes'
import type { PropsDaJanelaDaFatura } from './JanelaDeAcaoDaFatura'
import { JanelaDeReceber } from './JanelaDeReceber'

type JanelaDaFatura = ComponentType<PropsDaJanelaDaFatura>
/**
 * A false `cabe` drops the entry from the menu. `fazer` may return a promise or nothing, since the
 * click handler wraps the result before waiting on it.
 */
type Acao = [cabe: boolean, rotulo: string, fazer: (fatura: Fatura) => unknown]

/**
 * Serves as both label and menu id: `acoesDe` looks the entry up again by this text, so the two
 * uses must stay the same.
 */
const MANDAR = 'Mandar ao cliente'

const NotasDeCredito: JanelaDaFatura = ({ fatura, aoFechar }) => (
  <JanelaDaNotaDeCredito fatura={fatura} aoFechar={aoFechar} />
)

/** O que se faz com a fatura sem abrir janela. */
function useGestosDiretos() {
  const notificar = useToast()
  const cadastros = useCadastrosDaCobranca()
  const { mandarFatura, papelDaFatura } = useEnvioAoCliente()
  const resolvidaPor = useAuth().ator?.nome
  const abrirPapelLido = useImpressaoDepoisDeLer()
  const copiar = useDepoisDeLer(cadastros, (fatura: Fatura) => copiarSegundaVia(fatura, cadastros, notificar))
  const papelDoRecibo = useDepoisDeLer(cadastros, (fatura: Fatura) =>
    papelReciboDeRecebimento({
      fatura,
      clienteNome: cadastros.nomeDoCliente(fatura.clienteId),
      contaApelido: contaDasBaixas(entradasDaFatura(fatura), cadastros.contas),
      marca: marcaDoPapelFinanceiro(empresaQueEmite(fatura, cadastros.empresas)),
    }),
  )
  return {
    // A failed copy ends here as an error toast, so the menu's click handler sees a settled
    // promise and not a rejection.
    segundaVia: (fatura: Fatura) => copiar(fatura).catch(erro => notificar(mensagemDeErro(erro), 'error')),
    // A refusal comes back as `ok: false` with its own text, so both outcomes are announced from
    // the same result.
    async mandar(fatura: Fatura) {
      const { ok, texto } = await mandarFatura(fatura)
      notificar(texto, ok ? 'success' : 'error')
    },
    imprimir: (fatura: Fatura) => abrirPapelLido(() => papelDaFatura(fatura), 'a fatura'),
    recibo: (fatura: Fatura) => abrirPapelLido(() => papelDoRecibo(fatura), 'o recibo'),
    // The two handlers sit in one `then`, so the error text answers only for a failed write.
    // `resolvidaPor` is the name of the current actor, undefined when there is none.
    resolver: ({ id, contestacao }: Fatura) =>
      // Só a que se via: o cliente pode ter acabado de contestar outra coisa.
      updateItem('faturas', id, {
        contestacao: trocar(contestacao, { ...contestacao, resolvidaEm: agoraEmISO(), resolvidaPor }),
      }).then(
        () => notificar('Contestação resolvida — a fatura volta à cobrança.'),
        erro => notificar(mensagemDeErroDaFatura(erro, 'a contestação'), 'error'),
      ),
  }
}

/**
 * Call it once for a whole list: `acoesDe` uses no hooks, so it can run per row, while the windows
 * and the busy mark are shared by the rows.
 */
export function useAcoesDaFatura() {
  const notificar = useToast()
  const { ator } = useAuth()
  const travas = useTravas()
  const { nomeDoCliente, carregando, erro } = useCadastrosDaCobranca()
  const gestos = useGestosDiretos()
  const { emitirPrevista, janelaDaTriagem } = useEmitirPrevista()
  const cancelamento = useCancelamentoDaFatura()
  // The component travels inside an object because React would run a bare function given to
  // `setAberta` as a state updater. The window gets the invoice object as it was at the click.
  const [aberta, setAberta] = useState<{ Janela: JanelaDaFatura; fatura: Fatura }>()
  const [ocupada, setOcupada] = useState<string>()
  // Without an actor it is false, so the editing entries stay hidden.
  const edita = !!ator && atorPode(ator, 'editar')
  const abrir = (Janela: JanelaDaFatura) => (fatura: Fatura) => setAberta({ Janela, fatura })

  // A lock reason alone does not stop the edit: only a forecast invoice is refused with the toast.
  // For the others the form still opens.
  function abrirEdicaoDaFatura(fatura: Fatura) {
    const { motivo } = podeMexerNoFaturamento({ ...travas, acao: 'editar', fatura })
    if (motivo && faturaPrevista(fatura)) notificar(motivo, 'error')
    else abrir(FormularioDaFatura)(fatura)
  }

  // Filtering comes before mapping so that `separado` falls on the last entry that is really
  // shown: with three entries and the last one hidden, the second gets it. `estilo` is spread
  // afterwards and can override it, as the dangerous group does.
  const paraOMenu = (fatura: Fatura, acoes: Acao[], estilo?: Partial<AcaoDoMenu>): AcaoDoMenu[] =>
    acoes
      .filter(([cabe]) => cabe)
      .map(([, rotulo, fazer], i, doGrupo) => ({
        id: rotulo,
        rotulo,
        separado: i === doGrupo.length - 1,
        ...estilo,
        // With a registry load error no action runs, not even one that only opens a window. The
        // busy mark is cleared in `finally`, so a rejected action does not leave the invoice
        // locked.
        async aoClicar() {
          if (erro) return notificar(erro, 'error')
          setOcupada(fatura.id)
          await Promise.resolve(fazer(fatura)).finally(() => setOcupada(undefined))
        },
      }))

  function acoesDe(fatura: Fatura) {
    const emAberto = faturaEmAberto(fatura)
    const emitida = faturaEmitidaOuPaga(fatura)
    const viva = !faturaCancelada(fatura)
    const recebeu = viva && recebidoDaFatura(fatura) > 0
    const contestada = faturaContestada(fatura)
    const seEdita = (acoes: Acao[], estilo?: Partial<AcaoDoMenu>) => (edita ? paraOMenu(fatura, acoes, estilo) : [])
    // Only the first fitting entry is taken, so order is priority: an open invoice offers
    // receiving even if issuing would fit too. Without edit permission the list is empty and
    // `principal` is undefined.
    const [principal] = seEdita([
      [emAberto, 'Receber', abrir(JanelaDeReceber)],
      [faltaEmitir(fatura), 'Emitir', uma => emitirPrevista(uma, nomeDoCliente)],
    ])
    // These skip `seEdita` on purpose of access: someone who cannot edit may still copy and print,
    // and only sending asks for the permission itself.
    const aoCliente: Acao[] = [
      [edita && foiFaturada(fatura), MANDAR, gestos.mandar],
      [emitida, 'Copiar a 2ª via', gestos.segundaVia],
      [emitida, 'Imprimir a fatura', gestos.imprimir],
      [recebeu, 'Imprimir o recibo', gestos.recibo],
    ]
    const doCliente = paraOMenu(fatura, aoCliente)
    const outras = [
      ...doCliente,
      ...seEdita([
        [emAberto, 'Pausa e promessa', abrir(JanelaDaPausa)],
        [emAberto && !contestada, 'O cliente contestou', abrir(JanelaDaContestacao)],
        [viva && contestada, 'Resolver a contestação', gestos.resolver],
        [emitida, 'Retenções do cliente', abrir(JanelaDasRetencoes)],
        [viva, 'Nota de crédito', abrir(NotasDeCredito)],
        [emitida, 'Nota emitida fora do sistema', abrir(JanelaDaNotaExterna)],
        [viva, 'Anexar nota e boleto', abrir(JanelaDoAnexo)],
        [viva && !faturaPaga(fatura), 'Corrigir', abrirEdicaoDaFatura],
      ]),
      ...seEdita(
        [
          [recebeu || (faturaPaga(fatura) && !!fatura.dataPagamento), 'Desfazer a baixa', abrir(JanelaDoEstorno)],
          [viva, 'Cancelar a fatura', cancelamento.prepararCancelamentoDaFatura],
          [
            !recebeu && !fatura.exclusao && !!ator && atorPode(ator, 'excluir'),
            'Excluir',
            cancelamento.prepararExclusaoDaFatura,
          ],
        ],
        { perigo: true, separado: false },
      ),
    ]
    // A agrupada vai com a cobrança dela.
    const foiMandada = !!fatura.agrupamento || comoLista(fatura.envios).some(({ ok }) => ok)
    // One successful sending is enough to count as sent; failed attempts leave the shortcut in
    // place. It reuses the menu entry, so a user who cannot edit gets undefined here as well.
    const porMandar = emAberto && !foiMandada ? doCliente.find(({ id }) => id === MANDAR) : undefined
    // Loading registries makes every invoice busy; otherwise only the one whose action is running.
    return { principal, porMandar, outras, ocupada: carregando || ocupada === fatura.id }
  }

  // Closing clears the state, which unmounts the window and drops whatever was typed in it.
  const janelas = (
    <>
      {aberta && <aberta.Janela fatura={aberta.fatura} aoFechar={() => setAberta(undefined)} />}
      {janelaDaTriagem}
      {cancelamento.janela}
    </>
  )
  // Null tells the caller that the user may not edit, so it can leave the credit note shortcut
  // out.
  return { acoesDe, janelas, abrirNotasDeCredito: edita ? abrir(NotasDeCredito) : null }
}
