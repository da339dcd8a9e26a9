/*
 * Chooses between the portal's full answer and a direct read of the published papers. The direct
 * read starts when the full answer fails, is reported as 'em-construcao' or takes over six
 * seconds, and its result is used until the full answer arrives.
 */
import { useEffect, useState } from 'react'
import { usePortal } from '../moldura/contexto'
import type { ItemPublicado } from '../moldura/itemPublicado'
import { type EstadoDoPortalMeu, usePortalMeu } from '../moldura/usePortalMeu'
import type { DocumentosNoPortal } from './servidor/documentos'

const ESPERA_MS = 6_000

/** Os documentos da pessoa. Quando o servidor demora ou falha, os publicados se leem direto: o resto volta depois. */
export function useDocumentosComReserva(ligado = true): EstadoDoPortalMeu<DocumentosNoPortal> & { reserva: boolean } {
  const { fonte, rede } = usePortal()
  const estado = usePortalMeu('documentos', null, ligado)
  const { dados, erro, motivo } = estado
  const [demorou, setDemorou] = useState(false)
  const [lidos, setLidos] = useState<ItemPublicado[] | null>(null)
  // demorou is not set back to false, but it need not be: once dados arrives this turns false by
  // itself.
  const semResposta = ligado && !dados && (demorou || !!erro || motivo?.codigo === 'em-construcao')

  useEffect(() => {
    // The timer is dropped as soon as data arrives or the hook is switched off, so a quick answer
    // does not trigger the direct read.
    if (dados || !ligado) return
    const espera = setTimeout(() => setDemorou(true), ESPERA_MS)
    return () => clearTimeout(espera)
  }, [dados, ligado])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a rede que voltou lê de novo.
  useEffect(() => {
    if (!semResposta) return
    let naTela = true
    fonte
      .publicadosDireto()
      .then(publicados => naTela && setLidos(publicados))
      .catch(falha => console.error('portal: a leitura direta dos documentos também falhou', falha))
    return () => {
      naTela = false
    }
  }, [semResposta, fonte, rede])

  // While the direct read is running, or if it failed, the original state passes through with its
  // own loading flag or error.
  if (dados || !semResposta || !lidos) return { ...estado, reserva: false }
  // The nulls say these lists were not read, not that they are empty. Reloading still asks for the
  // full answer.
  return {
    dados: { publicados: lidos, haMais: false, paraAssinar: null, papeisDoCadastro: null },
    motivo: null,
    avisos: [],
    erro: '',
    carregando: false,
    recarregar: estado.recarregar,
    reserva: true,
  }
}
