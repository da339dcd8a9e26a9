/*
 * Sends one invoice to be issued and either announces the outcome or opens the triage over it.
 * `emitir` keeps a held request in `retida`, together with its description and the server's
 * answer; the modal is built from that state and can send the same request again with a
 * justification. The caller has to render `janelaDaTriagem`, or a held invoice would show nothing
 * at all.
 */
import { useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { emitirUmaFatura } from './emitirFaturas'
import { type AlvoDaTriagem, type ControlesDaTriagem, ModalDaTriagem } from './ModalDaTriagem'
import { emissaoDeuCerto } from './resultadoDaEmissao'
import type { PedidoDeEmissao, ResultadoDaEmissao } from './tipos'

/**
 * The omitted fields are added when the modal is built: the key from the server's answer, the
 * other two from paraQuemAprova.
 */
type Sobre = Omit<AlvoDaTriagem, 'chave' | 'dados' | 'faturaId'>

/** O que quem aprova precisa para emitir depois; numa linha do "a faturar", a chave já diz tudo. */
function paraQuemAprova(pedido: PedidoDeEmissao): Pick<AlvoDaTriagem, 'dados' | 'faturaId'> {
  // The due date is included only if one was chosen, so its absence leaves the agreed one in
  // force.
  if (pedido.tipo === 'prevista')
    return {
      faturaId: pedido.faturaId,
      dados: {
        origem: 'fatura',
        faturaId: pedido.faturaId,
        ...(pedido.dataVencimento && { dataVencimento: pedido.dataVencimento }),
      },
    }
  if (pedido.tipo !== 'avulsa') return {}
  const { adicional = false, cobraOMes } = pedido
  // The round trip through JSON drops keys that are undefined, such as a `cobraOMes` not given.
  // `adicional` defaults to false and so is always written.
  const corpo = JSON.parse(JSON.stringify({ ...pedido.corpo, adicional, cobraOMes }))
  return { dados: { origem: 'avulsa', corpo } }
}

const ficouNaTriagem = ({ estado }: ResultadoDaEmissao) => estado === 'em-triagem' || estado === 'precisa-aprovacao'

/**
 * Emite uma fatura só. Quem audita é o servidor, que tem o histórico inteiro: se ele a segura, nada foi gravado e a
 * triagem se abre.
 */
export function useEmissaoComTriagem(
  controles: ControlesDaTriagem,
  aoEmitir?: (resultado: ResultadoDaEmissao) => void,
) {
  const notificar = useToast()
  const [emitindo, setEmitindo] = useState(false)
  const [retida, setRetida] = useState<{ pedido: PedidoDeEmissao; sobre: Sobre; resultado: ResultadoDaEmissao }>()

  /** Responde o texto da falha, se houve uma. */
  function concluir(resultado: ResultadoDaEmissao): string | undefined {
    // "ja-estava" is no failure: its text goes out as an ordinary notice and `aoEmitir` still
    // runs.
    if (!emissaoDeuCerto(resultado) && resultado.estado !== 'ja-estava') return resultado.texto
    notificar(resultado.texto)
    aoEmitir?.(resultado)
  }

  async function emitir(pedido: PedidoDeEmissao, sobre: Sobre): Promise<void> {
    setEmitindo(true)
    const resultado = await emitirUmaFatura(pedido)
    setEmitindo(false)
    // Leaves before `concluir`, so a held invoice gives no notice and no `aoEmitir` until it is
    // released.
    if (ficouNaTriagem(resultado)) return setRetida({ pedido, sobre, resultado })
    const falha = concluir(resultado)
    if (falha) notificar(falha, 'error')
  }

  // On release, the text that `concluir` returns goes back to the modal as the failure; undefined
  // means it went through.
  const janelaDaTriagem = retida && (
    <ModalDaTriagem
      aberto
      controles={controles}
      achados={retida.resultado.achados}
      alvo={{ ...retida.sobre, ...paraQuemAprova(retida.pedido), chave: retida.resultado.chave }}
      resumo={
        <>
          <strong>{retida.sobre.descricao}</strong> · {formatarCentavos(retida.sobre.valorCentavos)}
        </>
      }
      aoLiberar={async ({ justificativa }) => concluir(await emitirUmaFatura({ ...retida.pedido, justificativa }))}
      aoFechar={() => setRetida(undefined)}
    />
  )
  return { emitir, emitindo, janelaDaTriagem }
}
