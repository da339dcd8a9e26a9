/*
 * A searchable list of people with a tick for each. Only the search text is state here; the choice
 * belongs to the caller, which receives each change and passes the new list back.
 */
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'

export interface PessoaAEscolher {
  uid: string
  nome: string
  /** O papel dela. */
  detalhe: string
}

interface Props {
  pessoas: readonly PessoaAEscolher[]
  escolhidas: readonly string[]
  /**
   * Receives the whole new list, not just the person changed: with [a, b] chosen, unticking a
   * gives [b].
   */
  aoMudar: (escolhidas: string[]) => void
  /** O que dizer quando ninguém está escolhido. */
  vazio: string
}

export function EscolhaDePessoas({ pessoas, escolhidas, aoMudar, vazio }: Props) {
  const [busca, setBusca] = useState('')
  // The search narrows what is drawn, not what is chosen. Someone ticked and then hidden by the
  // search stays in escolhidas and in the count. The role is searched as well as the name.
  const mostradas = buscarEOrdenar(pessoas, busca, ({ nome }) => nome, { extraDe: ({ detalhe }) => detalhe })
  return (
    <div>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
        <div data-sem-aviso className="min-w-48 flex-1">
          <CampoTexto
            value={busca}
            aoMudar={setBusca}
            placeholder="Buscar pelo nome ou papel…"
            aria-label="Buscar pessoa"
          />
        </div>
        <span role="status" className="text-sm text-slate-600">
          {escolhidas.length ? pluralizar(escolhidas.length, 'escolhida', 'escolhidas') : vazio}
        </span>
      </div>
      <div className="mt-2 max-h-56 overflow-y-auto rounded-md border border-slate-200 px-3">
        {mostradas.map(({ uid, nome, detalhe }) => (
          <LinhaDeMarcar
            key={uid}
            checked={escolhidas.includes(uid)}
            detalhe={detalhe}
            aoMudar={marcada => aoMudar(marcada ? [...escolhidas, uid] : escolhidas.filter(outra => outra !== uid))}
          >
            {nome}
          </LinhaDeMarcar>
        ))}
        {!mostradas.length && <p className="py-3 text-sm text-slate-600">Ninguém com esse nome.</p>}
      </div>
    </div>
  )
}
