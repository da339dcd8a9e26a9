/*
 * Shows one document sent for signature and, while it is still to be signed, opens the signing
 * page in another window. The hook asks the server for a link at each press, and the component
 * draws its progress and its error. After a link has opened, coming back to this page discards the
 * stored parts, so the request is read again and its new situation decides whether the button
 * remains.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { Valores } from '@/data/ui/pagina/Valores'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { AvisoDoPortal, BotaoDoPortal, CartaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { instanteEmPalavras } from '../moldura/datasEmPalavras'
import { recusaDoPortal } from '../moldura/falhaDoPortal'
import { darGraca } from '../moldura/inatividade'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import { seloDaAssinatura } from './itensDosDocumentos'
import type { DocumentoParaAssinar } from './servidor/documentos'

const minhasAssinaturas =
  noServidor<typeof import('@/assinaturas/minhas/servidor/minhasAssinaturas.funcao')>('minhasAssinaturas')

/** O link nasce no toque, e só para quem tocou: na lista, cada leitura deixaria mais um vivo. */
function useAbrirParaAssinar(envelopeId: string) {
  // The function comes from the portal's context and is a dependency of the effect below, so the
  // listener is replaced if it changes.
  const { esquecer } = usePortal()
  const [abrindo, setAbrindo] = useState(false)
  const [aberto, setAberto] = useState(false)
  const [erro, setErro] = useState('')
  // Assina-se noutra página, que não o conta a esta.
  useEffect(() => {
    // Nothing is listened for until a link has been obtained; ordinary tab changes before that
    // cause no new reads.
    if (!aberto) return
    // The event fires on leaving as well as on returning, and the check keeps just the return.
    // Both parts go together, so the summary does not keep an older state than the list.
    const aoVoltar = () => document.visibilityState === 'visible' && esquecer('documentos', 'resumo')
    document.addEventListener('visibilitychange', aoVoltar)
    return () => document.removeEventListener('visibilitychange', aoVoltar)
  }, [aberto, esquecer])
  async function abrir() {
    // Clears the message of an earlier try, so an old error does not stay beside a new attempt.
    setErro('')
    setAbrindo(true)
    // A janela abre-se já: depois da resposta, o navegador a barraria.
    const janela = window.open('', '_blank')
    try {
      const resposta = await minhasAssinaturas({ acao: 'link', envelopeId })
      // An answer without a link is turned into an exception, so it takes the same path as a
      // failed call: the blank window closes and a message appears.
      if (!('link' in resposta)) throw new Error('sem link')
      darGraca()
      setAberto(true)
      // The browser may refuse the window and return null; the link then opens in this same tab.
      if (janela) {
        // Cut before navigating, so the signing page gets no handle on this one. Asking for
        // noopener in window.open would return null and leave no window to send the link to.
        janela.opener = null
        // Replacing keeps the blank page out of the new window's history, so "back" does not land
        // on it.
        janela.location.replace(resposta.link)
      } else location.assign(resposta.link)
    } catch (falha) {
      // The window was opened before the answer was known; without this a failure would leave an
      // empty tab behind.
      janela?.close()
      setErro(recusaDoPortal(falha, 'abrir o papel'))
    }
    // Reached after success and failure alike, since the catch does not throw again.
    setAbrindo(false)
  }
  return { abrindo, erro, abrir }
}

export function PedidoDeAssinatura({ pedido }: { pedido: DocumentoParaAssinar }) {
  const { hoje, online, ir } = usePortal()
  const abertos = useTiposAbertos()
  const { abrindo, erro, abrir } = useAbrirParaAssinar(pedido.id)
  const { titulo, situacao, enviadoEm, respondidoEm, codigoVerificacao } = pedido
  // The seal is drawn in any situation, while the button and its error belong to 'a_assinar'
  // alone.
  const { palavra, tom } = seloDaAssinatura(pedido, hoje, true)
  const linhas = [
    ['Enviado', enviadoEm && instanteEmPalavras(enviadoEm, hoje)],
    ['Respondido', respondidoEm && instanteEmPalavras(respondidoEm, hoje)],
    ['Código que confere o documento', codigoVerificacao],
  ] as const
  return (
    <>
      <CabecalhoDaTela titulo={titulo} voltarPara="documentos" aoLadoDaLista />
      <span>
        <SeloDoPortal tom={tom}>{palavra}</SeloDoPortal>
      </span>
      <CartaoDoPortal className="p-4">
        <Valores letraGrande linhas={linhas} />
      </CartaoDoPortal>
      {situacao === 'a_assinar' && (
        <>
          {erro && (
            <AvisoDoPortal tom="grave" papel="alert">
              {erro}
            </AvisoDoPortal>
          )}
          <BotaoDoPortal ocupado={abrindo} desligado={!online} aoClicar={abrir}>
            Abrir o papel
          </BotaoDoPortal>
          <p className="text-sm text-slate-600">
            Abrir não assina: você decide no final. Abre outra página; depois é só voltar para cá.
          </p>
          {abertos?.has('duvida') && (
            <BotaoDoPortal
              tipo="segundo"
              aoClicar={() => ir(`pedir/duvida?assunto=documento&sobre=${encodeURIComponent(titulo)}`)}
            >
              Tenho dúvida antes de assinar
            </BotaoDoPortal>
          )}
        </>
      )}
    </>
  )
}
