import { useEffect, useEffectEvent, useState } from 'react'
import { sha256Hex } from '@/data/texto/sha256'
import type { VistaDeQuemAssina } from '../contratos'
import { enderecoDoArquivo, type LinkDeQuemAssina, pedirArquivo } from './arquivosDoLink'
import { reacaoAoErro } from './reacaoAoErro'

export interface DocumentoBaixado {
  bytes: ArrayBuffer
  /** Sem ela, este navegador não a sabe calcular. */
  hash: string | undefined
}

/** Fora de uma conexão segura o navegador não calcula; o servidor confere com a que guardou. */
export const hashDoArquivo = async (bytes: ArrayBuffer): Promise<string | undefined> =>
  globalThis.crypto?.subtle ? sha256Hex(bytes) : undefined

/** Os arquivos do documento, um de cada vez: numa rede fraca, o primeiro abre sem disputar com os outros. */
export function useDocumentosDoLink(
  { orgId, token }: LinkDeQuemAssina,
  { sessao, envelope }: VistaDeQuemAssina,
  aoVencer: () => void,
) {
  const [baixados, setBaixados] = useState<Record<string, DocumentoBaixado>>({})
  const [erro, setErro] = useState('')
  const vencer = useEffectEvent(aoVencer)
  const proximo = envelope.documentos.find(({ id }) => !baixados[id])?.id

  useEffect(() => {
    if (!proximo || erro) return
    const controle = new AbortController()
    const baixar = async () => {
      const url = enderecoDoArquivo({ orgId, token, documentoId: proximo })
      const resposta = await pedirArquivo(url, sessao, { signal: controle.signal })
      if (resposta.status === 401 || resposta.status === 403) return vencer()
      if (!resposta.ok) throw new Error(`O documento não abriu (o servidor respondeu ${resposta.status}).`)
      const bytes = await resposta.arrayBuffer()
      const baixado = { bytes, hash: await hashDoArquivo(bytes) }
      setBaixados(antes => ({ ...antes, [proximo]: baixado }))
    }
    baixar().catch(falha => {
      if (!controle.signal.aborted) setErro(reacaoAoErro(falha, navigator.onLine).texto)
    })
    return () => controle.abort()
  }, [orgId, token, sessao, proximo, erro])

  return { baixados, erro, tentarDeNovo: () => setErro('') }
}
