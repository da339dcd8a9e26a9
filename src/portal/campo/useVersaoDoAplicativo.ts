import { ehAplicativoNativo, temRede, versaoDoAplicativo } from '@nuvem/cliente/aparelho'
import { useEffect, useState } from 'react'
import { haTrabalhoEmAndamento } from '@/data/trabalho/trabalhoEmAndamento'
import { enderecoDoManifestoDosApps, type ManifestoDosApps } from '@/shell/linkDoApk'

const ENTRE_CONFERENCIAS_MS = 30 * 60_000

/** Se o aplicativo instalado é mais velho que o publicado. Uma conferência que falha não muda o que já se sabia. */
export function useVersaoDoAplicativo() {
  const [publicada, setPublicada] = useState<ManifestoDosApps | null>(null)
  const [atrasado, setAtrasado] = useState(false)
  useEffect(() => {
    if (!ehAplicativoNativo()) return
    let saiu = false
    async function conferir() {
      if (saiu || !temRede() || haTrabalhoEmAndamento()) return
      try {
        const [instalada, resposta] = await Promise.all([
          versaoDoAplicativo(),
          fetch(`${enderecoDoManifestoDosApps()}?v=${Date.now()}`, { cache: 'no-store' }),
        ])
        if (saiu || !resposta.ok) return
        const lida: ManifestoDosApps = await resposta.json()
        if (saiu) return
        setPublicada(lida)
        const compilacao = Number(instalada.compilacao || Number.NaN)
        if (Number.isFinite(compilacao) && Number.isFinite(lida.versionCode)) setAtrasado(compilacao < lida.versionCode)
      } catch {
        // Sem a resposta, a pessoa trabalha com o aplicativo que tem.
      }
    }
    void conferir()
    const relogio = setInterval(conferir, ENTRE_CONFERENCIAS_MS)
    return () => {
      saiu = true
      clearInterval(relogio)
    }
  }, [])
  return { atrasado, publicada }
}
