/*
 * Lets the person search a list of people and tick who receives the same entry. The chosen ids
 * belong to the parent: every change builds a new set and sends it through aoMudar, while the
 * search text stays local and never alters the choice.
 */
import { useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import type { Sugestao } from '@/data/ui/listas/CampoComLista'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  pessoas: readonly Sugestao[]
  escolhidas: ReadonlySet<string>
  aoMudar: (escolhidas: ReadonlySet<string>) => void
}

export function EscolhaDasPessoas({ pessoas, escolhidas, aoMudar }: Props) {
  const [busca, setBusca] = useState('')
  // The search also looks in detalhe, not just in the name.
  const achadas = useMemo(
    () => buscarEOrdenar(pessoas, busca, ({ nome }) => nome, { extraDe: ({ detalhe }) => detalhe }),
    [pessoas, busca],
  )
  // Starts from everyone already chosen, including people the current search hides. With 3 chosen
  // and a search that finds 5, one of them among the 3, marking the list leaves 7.
  function marcar(quem: readonly Sugestao[], marcada: boolean) {
    // A copy, because the received set is read-only and React needs a new reference to notice the
    // change.
    const novas = new Set(escolhidas)
    for (const { id } of quem) novas[marcada ? 'add' : 'delete'](id)
    aoMudar(novas)
  }
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-1 text-sm font-medium text-slate-700">
        Pessoas ({quantidadeComNome(escolhidas.size, 'escolhida', 'escolhidas')})
      </legend>
      <div className="flex flex-wrap gap-2">
        <CaixaDeBusca
          valor={busca}
          aoMudar={setBusca}
          placeholder="Nome, matrícula, cargo ou posto"
          className="grow basis-56"
        />
        <Botao variante="secundario" onClick={() => marcar(achadas, true)}>
          Marcar as {achadas.length} da lista
        </Botao>
        <Botao variante="fantasma" disabled={!escolhidas.size} onClick={() => aoMudar(new Set())}>
          Desmarcar
        </Botao>
      </div>
      <div className="relative max-h-52 overflow-y-auto rounded-lg border border-slate-200 px-3 py-1">
        <ListaLonga itens={achadas} idDe={({ id }) => id} alturaDoItem={48}>
          {pessoa => (
            <LinhaDeMarcar
              checked={escolhidas.has(pessoa.id)}
              detalhe={pessoa.detalhe}
              aoMudar={sim => marcar([pessoa], sim)}
            >
              {pessoa.nome}
            </LinhaDeMarcar>
          )}
        </ListaLonga>
      </div>
    </fieldset>
  )
}
