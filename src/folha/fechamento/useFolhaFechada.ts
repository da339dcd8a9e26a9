/*
 * Joins a header the caller already holds with lines read once per id and version. The effect
 * stores each answer under its key, and the render ignores an answer whose key is no longer
 * current, so a changed version shows as loading.
 */
import { useEffect, useMemo, useState } from 'react'
import { lerComLinhas } from '@/data/leituras/comLinhas'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada, type LinhaDaFolhaFechada } from '../folhaFechada'

type Lidas = { chave: string; linhas?: LinhaDaFolhaFechada[]; erro?: Error }

/** O fechamento com as linhas. Quem chama ouve o cabeçalho; as linhas só se leem de novo quando ele aponta outras. */
export function useFolhaFechada(cabecalho: CabecalhoDaFolha | null | undefined): {
  folha: FolhaFechada | null
  carregando: boolean
  erro: Error | null
} {
  const id = cabecalho?.id
  // A header that changes but keeps its id and `versao` gives the same key, so the effect does not
  // read again.
  const chave = `${id}/${cabecalho?.linhasGuardadas?.versao}`
  const [lidas, setLidas] = useState<Lidas | null>(null)
  useEffect(() => {
    if (!id) return
    // The cleanup turns this off, so a late answer for an older key cannot overwrite a newer one.
    let aindaQuer = true
    lerComLinhas(FOLHA_COM_LINHAS, id).then(
      folha => aindaQuer && setLidas({ chave, linhas: folha?.linhas ?? [] }),
      erro => aindaQuer && setLidas({ chave, erro }),
    )
    return () => {
      aindaQuer = false
    }
  }, [id, chave])
  const atuais = lidas?.chave === chave ? lidas : null
  return useMemo(
    () => ({
      folha: cabecalho && atuais?.linhas ? { ...cabecalho, linhas: atuais.linhas } : null,
      carregando: !!cabecalho && !atuais,
      erro: atuais?.erro ?? null,
    }),
    [cabecalho, atuais],
  )
}
