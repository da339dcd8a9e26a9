/*
 * Lists what blocks an order and the warnings to be acknowledged, each with its button when state
 * and role allow one. Both buttons act through `tela.mover` and send along the exact text on
 * screen. That text is part of the match for an acknowledgement, so a warning whose wording
 * changes has to be acknowledged again.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { lerParaResolver } from '@/data/gravacao/paraResolver'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkPreencherAgora } from '../operadoras/tela/LinkPreencherAgora'
import { emConferencia } from '../pedidos/movimento'
import { liberaAcimaDoDireito, preparaPedidos } from '../pedidos/quemPode'
import type { AvisoDoPedido, TravaDoPedido } from '../pedidos/tipos'
import { resumoDoAviso } from './avisosPorPessoa'
import { pedirMotivo } from './perguntas'
import type { PedidoNaTela } from './usePedidoNaTela'

/**
 * `lerParaResolver` splits the text into a reason and the steps that resolve it; when it yields
 * nothing, the text is shown whole.
 */
function Trava({ tela, trava: { texto, funcionarioId, destino } }: { tela: PedidoNaTela; trava: TravaDoPedido }) {
  const saidas = lerParaResolver(texto)
  async function liberar(funcionarioId: string) {
    const motivo = await pedirMotivo({
      titulo: 'Liberar a compra acima do direito?',
      mensagem: `${saidas?.porque}.\n\nVale só para estes números.`,
      tom: 'atencao',
      confirmar: 'Liberar',
    })
    // Just `null` counts as giving up. The blocking text goes with the request, tying the release
    // to the block the person was reading.
    if (motivo !== null) await tela.mover({ acao: 'liberar-direito', funcionarioId, motivo, trava: texto })
  }
  // Releasing needs three things together: a block tied to a person, an order still being checked,
  // and someone entitled to release above the due amount. The guard also hands `liberar` an id
  // already known to be present.
  const liberacao = funcionarioId && emConferencia(tela.pedido) && liberaAcimaDoDireito(tela.ator) && (
    <Botao variante="escritorio" disabled={tela.ocupado} onClick={() => void liberar(funcionarioId)}>
      Liberar com motivo
    </Botao>
  )
  return (
    <Aviso gravidade="impede" acoes={liberacao}>
      <p>{saidas ? `${saidas.porque}. Para resolver:` : texto}</p>
      {saidas && (
        <ul className="mt-1 list-disc pl-5">
          {saidas.passos.map(passo => (
            <li key={passo}>{passo}</li>
          ))}
        </ul>
      )}
      {destino && <LinkPreencherAgora destino={destino} />}
    </Aviso>
  )
}

/** O texto inteiro é o de que se dá ciente: fica a um toque de quem só quer saber do que se trata. */
function TextoDoAviso({ aviso }: { aviso: AvisoDoPedido }) {
  // Without a summary the full text is shown directly. With one, the text moves into a fold, so
  // what is being acknowledged can still be read in full.
  const resumo = resumoDoAviso(aviso)
  if (!resumo) return aviso.texto
  return (
    <details>
      <summary className="cursor-pointer">{resumo}</summary>
      <p className="mt-1">{aviso.texto}</p>
    </details>
  )
}

export function TravasEAvisos({ tela }: { tela: PedidoNaTela }) {
  const { pedido, ator, travas, avisos, ocupado, mover } = tela
  // Acknowledging is open to those who prepare, and just while the order is being checked; at
  // other times existing acknowledgements are still displayed.
  const daCiente = emConferencia(pedido) && preparaPedidos(ator)
  return (
    <>
      <ListaDeAvisos aVista={3}>
        {travas.map(trava => (
          <Trava key={trava.chave} tela={tela} trava={trava} />
        ))}
      </ListaDeAvisos>
      <ListaDeAvisos aVista={6}>
        {avisos.map(aviso => {
          const { chave, texto, soSeLe } = aviso
          // Key and text must both match. An acknowledgement given to "faltam 3 dias" does not
          // cover the same key once it reads "faltam 4 dias": the warning returns to 'atencao' and
          // the button comes back.
          const ciente = pedido.cientes.find(dado => dado.chave === chave && dado.texto === texto)
          // A `soSeLe` warning is there to be read: it gets no button and shows as 'info' from the
          // start.
          const botao = daCiente && !ciente && !soSeLe && (
            <Botao
              variante="escritorio"
              disabled={ocupado}
              onClick={() => void mover({ acao: 'ciente', avisos: [{ chave, texto }] })}
            >
              Dar ciente
            </Botao>
          )
          return (
            <Aviso key={chave} gravidade={ciente || soSeLe ? 'info' : 'atencao'} acoes={botao}>
              <TextoDoAviso aviso={aviso} />
              {ciente && (
                <p className="text-xs font-medium">
                  Ciente: {ciente.porNome}, {dataHoraBr(ciente.em)}
                </p>
              )}
            </Aviso>
          )
        })}
      </ListaDeAvisos>
    </>
  )
}
