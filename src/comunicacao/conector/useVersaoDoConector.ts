/*
 * Reads the connector's version manifest from the site, builds download links for its files, and
 * logs a failed read instead of throwing.
 */
import { useEffect } from 'react'
import { useManifesto } from '@/data/leituras/useManifesto'
import { enderecoNoSite, enderecoParaAPagina } from '@/data/texto/site'

export interface ManifestoDoConector {
  versao: string
  geradoEm?: string
  arquivos?: Record<string, { bytes?: number }>
}

export const ARQUIVO_DO_CONECTOR = 'tarvo-conector.exe'

export const linkDoConector = (arquivo: string): string => enderecoNoSite(`/conector/${arquivo}`)
const enderecoDoManifestoDoConector = (): string => enderecoParaAPagina('/conector/versao.json')

/**
 * With `ativo` false, `useManifesto` gets null in place of the address; the hook is still called,
 * as React's hook order requires.
 */
export function useManifestoDoConector(ativo = true) {
  const manifesto = useManifesto<ManifestoDoConector>(ativo ? enderecoDoManifestoDoConector() : null)
  const { erro } = manifesto
  useEffect(() => {
    if (erro) console.info('versão do conector não lida:', erro.message)
  }, [erro])
  return manifesto
}

export const useVersaoDoConector = (): ManifestoDoConector | null => useManifestoDoConector().versao
