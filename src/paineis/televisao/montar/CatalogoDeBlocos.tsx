/*
 * Lists the catalogue blocks in searchable groups beside the wall. A block already on the open
 * screen becomes a button that selects its piece; one that is not there can be dragged or added
 * with the plus button. The component keeps just the search text: pieces and selection come in as
 * ids, and adding, dragging and selecting are handed to the caller. Piece ids and catalogue ids
 * are matched through idDoCartao.
 */
import { ChartPie, CircleGauge, Hash, LayoutGrid, List, Lock, Plus, RectangleHorizontal } from 'lucide-react'
import { type PointerEvent, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { buscarBlocos } from '../../arrumar/buscarBlocos'
import { idDoCartao } from '../../quadro/arranjo/idDaPeca'
import type { FormatoDoCartao } from '../../quadro/cartao'
import type { BlocoDoPainel } from '../../quadro/tipos'

/**
 * Partial, so a format without an icon here falls back to LayoutGrid when drawn.
 */
const ICONES: Partial<Record<FormatoDoCartao, typeof Hash>> = {
  numero: Hash,
  medidor: CircleGauge,
  grafico: ChartPie,
  lista: List,
  faixa: RectangleHorizontal,
}

/**
 * True as soon as one team role is missing from papeis: with a team of three roles and two of them
 * listed, the lock shows. Roles in papeis outside the team make no difference.
 */
export const ehRestrito = ({ papeis }: Pick<BlocoDoPainel, 'papeis'>): boolean =>
  papeisDaEquipe.some(papel => !papeis.includes(papel))

interface Props {
  catalogo: readonly BlocoDoPainel[]
  /**
   * Piece ids of the open screen, which may carry a company, and not catalogue ids.
   */
  naParede: readonly string[]
  selecionada: string
  aoSelecionar: (id: string) => void
  aoAcrescentar: (bloco: BlocoDoPainel) => void
  /**
   * Called on the press of the primary button over a block that is not on the wall. The plus
   * button stops its own pointerdown from reaching that area; otherwise pressing it would also
   * start a drag.
   */
  aoArrastar: (bloco: BlocoDoPainel, evento: PointerEvent<HTMLElement>) => void
}

export function CatalogoDeBlocos(props: Props) {
  const { catalogo, naParede, selecionada, aoSelecionar, aoAcrescentar, aoArrastar } = props
  const [busca, setBusca] = useState('')
  // Card id to piece id. When the same card is there for two companies, the Map keeps the last
  // one, so clicking the block selects that piece.
  const pecas = new Map(naParede.map(id => [idDoCartao(id), id]))
  // With no group left, the list gives way to a message that can clear the search.
  const grupos = buscarBlocos(catalogo, busca)
  return (
    <aside className="flex min-h-0 flex-col gap-2 border-r border-slate-200 bg-white p-3 text-sm">
      <div>
        <h3 className="font-semibold text-slate-900">Blocos</h3>
        <p className="text-xs text-slate-600">
          {naParede.length} na parede · {catalogo.length} disponíveis
        </p>
      </div>
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar bloco…" className="flex-none" />
      <p className="text-xs text-slate-600">
        Arraste um bloco para a parede, ou toque em <b>+</b>.
      </p>
      <div className="-mx-1 min-h-0 flex-1 overflow-y-auto px-1">
        {!grupos.length && <MensagemVazia message={`Nenhum bloco com “${busca}”.`} aoLimpar={() => setBusca('')} />}
        {grupos.map(({ area, nome, blocos }) => (
          <section key={area} className="mb-3">
            <h4 className="mb-1 text-xs font-medium text-slate-600">{nome}</h4>
            <ul className="flex flex-col gap-1">
              {blocos.map(bloco => {
                const Icone = ICONES[bloco.formato] ?? LayoutGrid
                // Undefined when the card has no piece, and that decides between the select button
                // and the draggable box. When there is a piece but none under the plain catalogue
                // id, a plus button is offered as well, so the block can be added once more under
                // that id.
                const peca = pecas.get(bloco.id)
                // Built once because both branches below show the same text.
                const texto = (
                  <span className="min-w-0 flex-1 text-left">
                    <span className="flex items-center gap-1 font-medium text-slate-900">
                      <span className="truncate">{bloco.titulo}</span>
                      {ehRestrito(bloco) && (
                        <Lock aria-label="Só para alguns papéis" size={12} className="shrink-0 text-slate-500" />
                      )}
                    </span>
                    <span className="line-clamp-2 text-xs text-slate-600">{bloco.oQueResponde}</span>
                  </span>
                )
                const caixa = 'flex w-full items-start gap-2 rounded-md border px-2 py-1.5'
                return (
                  <li key={bloco.id} title={bloco.oQueResponde}>
                    {peca ? (
                      <div className="flex items-center gap-1">
                        <button
                          type="button"
                          data-posto
                          aria-pressed={idDoCartao(selecionada) === bloco.id}
                          onClick={() => aoSelecionar(peca)}
                          className={juntarClasses(
                            caixa,
                            'min-w-0 border-slate-200 bg-slate-50 aria-pressed:border-marca-600 aria-pressed:bg-marca-50',
                          )}
                        >
                          <Icone aria-hidden size={16} className="mt-0.5 shrink-0 text-marca-700" />
                          {texto}
                        </button>
                        {!naParede.includes(bloco.id) && (
                          <BotaoIcone
                            title="Pôr também para outra empresa"
                            aria-label={`Pôr também para outra empresa: ${bloco.titulo}`}
                            onClick={() => aoAcrescentar(bloco)}
                          >
                            <Plus aria-hidden size={16} />
                          </BotaoIcone>
                        )}
                      </div>
                    ) : (
                      <div
                        onPointerDown={evento => evento.button === 0 && aoArrastar(bloco, evento)}
                        className={juntarClasses(
                          caixa,
                          'cursor-grab touch-none border-dashed border-slate-300 select-none',
                        )}
                      >
                        <Icone aria-hidden size={16} className="mt-0.5 shrink-0 text-slate-500" />
                        {texto}
                        <BotaoIcone
                          title="Pôr na parede"
                          aria-label={`Pôr na parede: ${bloco.titulo}`}
                          onPointerDown={evento => evento.stopPropagation()}
                          onClick={() => aoAcrescentar(bloco)}
                        >
                          <Plus aria-hidden size={16} />
                        </BotaoIcone>
                      </div>
                    )}
                  </li>
                )
              })}
            </ul>
          </section>
        ))}
      </div>
    </aside>
  )
}
