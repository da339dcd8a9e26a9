/*
 * Shows one file at a time so that the fields of each person can be placed on it. While places are
 * still being looked for, a skeleton takes the editor's place; afterwards come the note about that
 * file, if there is one, and the editor. The fields live in the draft, while only the choice of
 * file is kept here.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { EditorDeCampos } from '../campos/EditorDeCampos'
import type { ModeloDeAssinatura } from '../tipos'
import { pessoasParaPosicionar } from './modeloNoEnvio'
import type { RascunhoDoEnvio } from './rascunho'
import type { NotaDosCampos } from './useNovoDocumento'

interface Props {
  rascunho: RascunhoDoEnvio
  modelo: ModeloDeAssinatura | null
  mudar: (mudanca: Partial<RascunhoDoEnvio>) => void
  posicionando: boolean
  /**
   * Keyed by file id; a file with nothing to tell has no entry.
   */
  notas: Readonly<Record<string, NotaDosCampos | undefined>>
  esquecerNota: (arquivoId: string) => void
  marcarPosicionado: (chave: string) => void
}

/**
 * The editor's key is the file id, so switching files mounts a new editor and drops whatever state
 * the previous one held. Its changes replace the whole campos list of the draft.
 */
export function PassoDosCampos(props: Props) {
  const { rascunho, modelo, mudar, posicionando, notas, esquecerNota, marcarPosicionado } = props
  const { arquivos, campos } = rascunho
  const [escolhido, setEscolhido] = useState('')
  // The choice is kept as an id and looked up on each render. The initial '' and the id of a file
  // that was removed match nothing, and both fall back to the first file.
  const arquivo = arquivos.find(({ id }) => id === escolhido) ?? arquivos[0]
  // With no files there is nothing to edit. The return comes after the hook, as the order of hooks
  // must not change between renders.
  if (!arquivo) return null
  const nota = notas[arquivo.id]
  return (
    <div className="flex flex-col gap-3">
      {arquivos.length > 1 && (
        <Segmentos rotulo="Arquivo" valor={arquivo.id} opcoes={arquivos} aoMudar={setEscolhido} />
      )}
      {posicionando ? (
        <>
          <p role="status" className="text-sm text-slate-600">
            Procurando o lugar de cada assinatura…
          </p>
          <Esqueleto linhas={2} altura="h-40" />
        </>
      ) : (
        <>
          {nota && (
            <Aviso gravidade={nota.tom === 'ok' ? 'certo' : 'atencao'} papel="status">
              {nota.linhas.map((linha, i) => (
                <p key={i} className={i ? 'mt-0.5 text-xs leading-4' : undefined}>
                  {linha}
                </p>
              ))}
            </Aviso>
          )}
          <EditorDeCampos
            key={arquivo.id}
            dados={arquivo.bytes}
            documentoId={arquivo.id}
            pessoas={pessoasParaPosicionar(rascunho.pessoas, modelo)}
            campos={campos}
            aoMudar={novos => mudar({ campos: novos })}
            aoPosicionar={(_, chave) => {
              // Placing by hand makes the note about this file out of date, so it goes away; the
              // key is then reported as positioned.
              esquecerNota(arquivo.id)
              marcarPosicionado(chave)
            }}
          />
        </>
      )}
    </div>
  )
}
