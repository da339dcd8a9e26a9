import { useMemo } from 'react'
import { useManifesto } from '@/data/leituras/useManifesto'
import { enderecoDoManifestoDosApps, linkDoApk, type ManifestoDosApps } from './linkDoApk'

/** De onde se baixa o aplicativo; vazio onde nenhum foi publicado, que ali o endereço não existe. */
export function useLinkDoApk(pacote: string) {
  const { versao, erro, carregando } = useManifesto<ManifestoDosApps>(enderecoDoManifestoDosApps())
  const link = useMemo(() => (versao || erro ? linkDoApk(pacote, versao) : ''), [pacote, versao, erro])
  return { link, carregando }
}
