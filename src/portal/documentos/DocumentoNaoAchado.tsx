/*
 * Draws the notice that takes the place of a document when its id matches nothing loaded, with a
 * button that leads back to the list.
 */
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { VazioDoPortal } from '../moldura/blocos/estados'
import { BotaoDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'

export function DocumentoNaoAchado() {
  const { voltar } = usePortal()
  return (
    <>
      <CabecalhoDaTela titulo="Documento" voltarPara="documentos" aoLadoDaLista />
      <VazioDoPortal
        titulo="Este documento não está aqui"
        texto="A empresa pode ter publicado outro no lugar dele."
        acao={<BotaoDoPortal aoClicar={() => voltar('documentos')}>Ver os documentos</BotaoDoPortal>}
      />
    </>
  )
}
