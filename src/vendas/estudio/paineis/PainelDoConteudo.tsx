/*
 * Fills the side panel from the selection: one loose element gets its own controls, several get a
 * short notice, and none brings up the spaces of the slide's layout. Edits to a space pass through
 * guardar, which turns them into a deck change applied by estudio.mudar. The foco handler given to
 * the fields and the escrever function given to CampoDaProposta come from the same hook call, so
 * they have to stay paired. The loose elements are listed at the bottom whatever is selected.
 */
import { Circle, Image, Smile, Type } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import type { ContextoDoDeck, DadosDaProposta, ElementoLivre } from '../../apresentacao/tipos'
import { layoutsPorId } from '../../layouts/catalogo'
import { CampoDaProposta, useCampoEmFoco } from '../../modelos/textos/CampoDaProposta'
import { nomeDoIcone } from '../escolhas/icones'
import type { Transbordos } from '../folha/transbordos'
import { formasDoEstudio } from '../formas'
import { mudarSlide } from '../operacoes'
import type { Estudio } from '../useEstudio'
import { ConteudoDoEspaco, type MudancaDoEspaco } from './ConteudoDoEspaco'
import { PainelDoElemento } from './PainelDoElemento'

interface Props {
  estudio: Estudio
  contexto: ContextoDoDeck
  dados: DadosDaProposta
  /**
   * While this is null, no overflow warning is shown.
   */
  transbordos: Transbordos | null
}

/**
 * Indexed by the element's tipo, so a new kind of element needs an entry here before it can be
 * listed.
 */
const DESENHO = { texto: Type, forma: Circle, imagem: Image, icone: Smile }

/**
 * Text is named by its own trimmed content, so '  ' becomes 'Texto vazio'. A shape absent from the
 * catalogue falls back to 'Forma', and what is neither text, shape nor icon is 'Imagem'.
 */
function nomeDoElemento(elemento: ElementoLivre): string {
  if (elemento.tipo === 'texto') return elemento.v.trim() || 'Texto vazio'
  if (elemento.tipo === 'forma') return formasDoEstudio.find(({ id }) => id === elemento.forma)?.nome ?? 'Forma'
  return elemento.tipo === 'icone' ? nomeDoIcone(elemento.icone) : 'Imagem'
}

/** O elemento escolhido ou, sem nenhum, o que o layout mostra. */
export function PainelDoConteudo({ estudio, contexto, dados, transbordos }: Props) {
  const { slide, selecionados, espaco, selecionar, ativarEspaco } = estudio
  const { foco, escrever } = useCampoEmFoco()
  // Limits the search for the active space to this panel's own elements.
  const painel = useRef<HTMLDivElement>(null)
  const layout = layoutsPorId.get(slide.layout)
  // Undefined unless exactly one element is selected.
  const [sozinho] = selecionados.length === 1 ? selecionados : []

  // Brings the fields of the active space into view when it changes. While elements are selected
  // the spaces are not drawn, the query finds nothing and the optional call does nothing.
  useEffect(() => {
    if (!espaco) return
    // The key goes inside a quoted selector, so it is escaped to keep a special character from
    // breaking the query.
    const campo = painel.current?.querySelector(`[data-do-espaco="${CSS.escape(espaco)}"]`)
    campo?.scrollIntoView({ block: 'nearest' })
  }, [espaco])

  // Stores one space's value while leaving the slide's other spaces as they are. The text passed
  // along with the change is specific to this slide and this space.
  const guardar = (chave: string, mudanca: MudancaDoEspaco) =>
    estudio.mudar(deck => {
      // Looked up in the deck being changed and not in the rendered slide, so a late upload meets
      // the latest text. If the slide is gone, a function receives undefined, and a list item edit
      // then gives undefined back.
      const { espacos = {} } = deck.slides.find(({ id }) => id === slide.id) ?? {}
      const valor = typeof mudanca === 'function' ? mudanca(espacos[chave]) : mudanca
      // An undefined or identical value returns the same deck object, so nothing changes. Clearing
      // a space therefore takes a real value such as the one tagged 'vazio'.
      return valor && valor !== espacos[chave]
        ? mudarSlide(deck, slide.id, { espacos: { ...espacos, [chave]: valor } })
        : deck
    }, `espaco-${slide.id}-${chave}`)

  // Focus events bubble in React, so focusing a field inside a space activates that space; the
  // check against the current one avoids doing it again. The proposal field picker shows only when
  // a text can receive it from here: with nothing selected, or with a lone text element.
  return (
    <div ref={painel} className="flex flex-col gap-5">
      {sozinho && <PainelDoElemento estudio={estudio} contexto={contexto} elemento={sozinho} foco={foco} />}
      {selecionados.length > 1 && (
        <p className="text-sm text-slate-700">{`${selecionados.length} elementos escolhidos. Use a barra de cima para alinhar, agrupar ou apagar.`}</p>
      )}
      {!selecionados.length && (
        <>
          {transbordos?.conteudo && (
            <Aviso>Há texto que não cabe neste slide: encurte, tire itens ou troque o layout.</Aviso>
          )}
          {layout?.espacos.map(este => (
            // biome-ignore lint/a11y/noStaticElementInteractions: só acompanha o foco dos campos, para marcar o espaço no slide.
            <div
              key={este.chave}
              data-do-espaco={este.chave}
              className={juntarClasses(
                'scroll-my-4 rounded-md',
                este.chave === espaco && 'ring-2 ring-marca-200 ring-offset-4',
              )}
              onFocus={() => este.chave !== espaco && ativarEspaco(este.chave)}
            >
              {transbordos?.espacos.includes(este.chave) && (
                <AvisoEmLinha>Não cabe no slide: encurte o texto ou troque o layout.</AvisoEmLinha>
              )}
              <ConteudoDoEspaco
                espaco={este}
                valor={slide.espacos[este.chave]}
                dados={dados}
                aoMudar={valor => guardar(este.chave, valor)}
                foco={foco}
              />
            </div>
          ))}
          {!layout?.espacos.length && (
            <p className="text-sm text-slate-700">Este slide desenha os dados da proposta sozinho.</p>
          )}
        </>
      )}
      {(!selecionados.length || sozinho?.tipo === 'texto') && <CampoDaProposta aoEscolher={escrever} />}
      {slide.livres.length > 0 && (
        <section>
          <h4 className="mb-1 text-sm font-medium text-slate-700">Elementos soltos, da frente para trás</h4>
          <ul className="flex flex-col">
            {slide.livres
              .toSorted((a, b) => b.z - a.z)
              .map(elemento => {
                // The list was sorted on a copy, highest z first, so the slide's own order stays
                // intact.
                const Desenho = DESENHO[elemento.tipo]
                // Compares by reference, so the selection has to hold the very objects found in
                // slide.livres.
                const escolhido = selecionados.includes(elemento)
                // Clicking a selected element clears the whole selection, even when several were
                // chosen; clicking another one selects it alone.
                return (
                  <li key={elemento.id}>
                    <button
                      type="button"
                      aria-pressed={escolhido}
                      onClick={() => selecionar(escolhido ? [] : [elemento.id])}
                      className={juntarClasses(
                        'alvo flex w-full items-center gap-2 rounded-md px-2 text-left text-sm hover:bg-slate-100',
                        escolhido && 'bg-marca-50 font-medium text-marca-900',
                      )}
                    >
                      <Desenho aria-hidden size={15} className="shrink-0 text-slate-500" />
                      <span className="truncate">{nomeDoElemento(elemento)}</span>
                    </button>
                  </li>
                )
              })}
          </ul>
        </section>
      )}
    </div>
  )
}
