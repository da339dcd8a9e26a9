import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { useEffect, useEffectEvent, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { tabletLigado } from '@/sessao/permissoes/perfil'
import { guardarVinculoDoAparelho, vinculoDoAparelho } from './vinculo'

const NOVA_TENTATIVA_MS = 1_500

/** Se a central removeu ou desativou este tablet. Uma cópia velha ou uma recusa só não bastam para dizer isso. */
export function useRevogacaoDoTablet(): { revogado: boolean } {
  const { user, profile, orgId } = useAuth()
  const [revogado, setRevogado] = useState(false)
  const pareado = !!user?.isAnonymous && profile?.role === 'Dispositivo'
  const dispositivoId = pareado ? (profile.dispositivoId ?? vinculoDoAparelho()?.dispositivoId ?? '') : null
  const renovarToken = useEffectEvent(() => user?.getIdToken(true))

  useEffect(() => {
    if (dispositivoId === null) return
    const revogar = () => {
      guardarVinculoDoAparelho(null)
      // Os rostos que ele conhecia não ficam com quem o levou.
      void nuvemAtual().esquecerOQueNaoEstaAberto()
      setRevogado(true)
    }
    if (!dispositivoId || !orgId) return revogar()

    let parado = false
    let relogio: ReturnType<typeof setTimeout> | undefined
    let soltar = () => {}
    const ouvir = (ultima: boolean) => {
      soltar = escutar(
        docDoAmbiente('dispositivos', dispositivoId),
        {
          next: lido => {
            if (!lido.daCopia && !tabletLigado(lido.data<{ ativo?: boolean }>())) revogar()
          },
          error: async erro => {
            if (!(erro instanceof ErroDaNuvem) || erro.code !== 'permission-denied') return
            if (ultima) return revogar()
            await renovarToken()?.catch(() => {})
            if (!parado) relogio = setTimeout(ouvir, NOVA_TENTATIVA_MS, true)
          },
        },
        // Sem o estado, a cópia que já dizia "não existe" não avisaria de novo quando o servidor confirma.
        { incluirEstado: true },
      )
    }
    ouvir(false)
    return () => {
      parado = true
      clearTimeout(relogio)
      soltar()
    }
  }, [dispositivoId, orgId])

  // Sem relógio nenhum, já no primeiro desenho: a tela de dentro não chega a abrir.
  return { revogado: revogado || dispositivoId === '' }
}
