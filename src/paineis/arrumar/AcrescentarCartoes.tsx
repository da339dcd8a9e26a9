/*
 * Offers the cards that can still be put on the panel, narrowed by a search box and grouped by
 * area. The list is worked out again on every render from the pieces and blocks in edicao, and the
 * search text is the only state kept here. Adding a card goes back through edicao.mudar, so once
 * the pieces change the card drops off the offer by itself.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { buscarBlocos } from './buscarBlocos'
import { acrescentarPecas, pecaDoCartao } from './pecas'
import type { EdicaoDaLista } from './useEdicaoDaLista'

/** Os cartões que a lista ainda não tem, ou só tem presos a uma empresa: cada uma pode ter o seu. */
export function AcrescentarCartoes({ edicao }: { edicao: EdicaoDaLista }) {
  const { pecas, blocos, mudar, anunciar } = edicao
  const [busca, setBusca] = useState('')
  const postos = new Set(pecas.map(({ id }) => id))
  // Compares block ids with piece ids, so a piece whose id differs from its block's leaves that
  // block on offer. Blocks meant only for television are never offered.
  const faltam = [...blocos.values()].filter(({ id, soNaTv }) => !soNaTv && !postos.has(id))
  // An empty result has two meanings, told apart by the search text in the message below: nothing
  // matched, or nothing is left to add.
  const grupos = buscarBlocos(faltam, busca)
  return (
    <div className="flex flex-col gap-3">
      <h3 className="text-sm font-semibold text-slate-900">Acrescentar cartões</h3>
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar cartão…" />
      {!grupos.length && (
        <MensagemVazia
          message={busca.trim() ? `Nenhum cartão com “${busca}”.` : 'Todos os cartões já estão neste painel.'}
          aoLimpar={busca ? () => setBusca('') : undefined}
        />
      )}
      {grupos.map(({ area, nome, blocos: dele }) => (
        <section key={area}>
          <h4 className="text-xs font-medium text-slate-600">{nome}</h4>
          <ul className="text-sm">
            {dele.map(({ id, titulo, oQueResponde }) => (
              <li key={id} className="flex items-center gap-2 py-1">
                <span className="min-w-0 flex-1">
                  <span className="block text-slate-900">{titulo}</span>
                  <span className="block text-xs text-slate-600">{oQueResponde}</span>
                </span>
                <BotaoIcone
                  title={`Pôr ${titulo} no painel`}
                  onClick={() => {
                    // The new piece takes the section of the last one, so it joins the subject at
                    // the end of the panel; on an empty panel the section is undefined.
                    mudar(acrescentarPecas(pecas, pecaDoCartao(id, pecas.at(-1)?.secao)))
                    // Says in words what changed, since the card also vanishes from this list when
                    // the button is pressed.
                    anunciar(`${titulo} posto no painel.`)
                  }}
                >
                  <Plus aria-hidden size={18} />
                </BotaoIcone>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  )
}
