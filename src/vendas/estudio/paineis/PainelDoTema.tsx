/*
 * Draws the two panels that change the look of the whole deck: one for sheet format, theme, fonts,
 * title style, corner radius, frame and footer, the other for the two colours. Choices are stored
 * in the deck as adjustments on top of the chosen theme, while contexto.tema carries the values
 * the slides are drawn with. Controls therefore read from both: the adjustment tells whether
 * something was overridden, the context tells what is in effect. Every edit goes through the
 * studio's mudar as a function from the current deck to a new one.
 */
import { fontesDoEstudio } from '@/data/fontes/fontesDoEstudio'
import { juntarClasses } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Deslizante, Escolha } from '@/documentos/editor/controles'
import { CHAVES_DOS_FORMATOS, formatosDoDeck } from '../../apresentacao/formatos'
import { estilosDeTitulo, temasDoDeck } from '../../apresentacao/temas'
import type { AjustesDoTema, ContextoDoDeck, EstiloDoTitulo, RodapeDoDeck } from '../../apresentacao/tipos'
import { MiniaturaDoTema } from '../escolhas/MiniaturaDoTema'
import { EscolhaDaMoldura } from '../escolhas/painelDaMoldura'
import { mudarFormato } from '../moldura/molduraDoDeck'
import type { Estudio } from '../useEstudio'
import { SecaoDoPainel } from './PainelDoSlide'

/**
 * Keeps the order of CHAVES_DOS_FORMATOS, and the id is the very key stored in deck.formato, so a
 * choice needs no translation back.
 */
const FORMATOS = CHAVES_DOS_FORMATOS.map(chave => ({ id: chave, nome: formatosDoDeck[chave].nome }))
/**
 * Label of the empty option in both font pickers; picking it stores undefined, which means no
 * override.
 */
const DO_TEMA = 'A do tema'

interface Props {
  estudio: Estudio
  contexto: ContextoDoDeck
}

export function PainelDoTema({ estudio, contexto }: Props) {
  // The current slide is needed here just for the theme thumbnails, which preview each theme on
  // it.
  const { deck, slide, mudar } = estudio
  const { ajustes, rodape } = deck
  // Merges into atual.ajustes, not the rendered ajustes, so two changes made before a redraw both
  // survive. A key sent as undefined still overwrites the old value: { fonteTitulo: 'x', raio: 8 }
  // with { fonteTitulo: undefined } keeps raio 8 and puts the title font back to the theme's. The
  // label comes from the keys, so dragging the radius slider repeats ajustes-raio. That slider
  // reads contexto.tema.raio, which gives it a position even when no radius was adjusted.
  const ajustar = (mudanca: Partial<AjustesDoTema>) =>
    mudar(atual => ({ ...atual, ajustes: { ...atual.ajustes, ...mudanca } }), `ajustes-${Object.keys(mudanca).join()}`)
  // Same merge for the footer, with a label per field: toggling the logo gives rodape-logo and
  // typing the text gives rodape-texto, so the two are not grouped together.
  const mudarRodape = (mudanca: Partial<RodapeDoDeck>) =>
    mudar(atual => ({ ...atual, rodape: { ...atual.rodape, ...mudanca } }), `rodape-${Object.keys(mudanca).join()}`)
  return (
    <div className="flex flex-col gap-5">
      <SecaoDoPainel titulo="Formato">
        <Escolha
          rotulo="Tamanho da folha"
          valor={deck.formato}
          opcoes={FORMATOS}
          aoMudar={formato => mudar(atual => mudarFormato(atual, formato))}
        />
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Tema">
        <div className="flex flex-wrap gap-2">
          {temasDoDeck.map(({ id, nome }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === deck.tema}
              onClick={() => mudar(atual => ({ ...atual, tema: id }))}
              className={juntarClasses(
                'overflow-hidden rounded-md border hover:border-marca-600',
                id === deck.tema ? 'border-marca-600 ring-2 ring-marca-200' : 'border-slate-300',
              )}
            >
              <MiniaturaDoTema contexto={contexto} tema={id} slide={slide} />
              <span className="block w-full px-2 py-1 text-left text-xs text-slate-700">{nome}</span>
            </button>
          ))}
        </div>
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Letras e títulos">
        <div className="flex flex-col gap-3">
          <CampoForm label="Letra dos títulos">
            <Selecao
              value={ajustes.fonteTitulo ?? ''}
              vazio={DO_TEMA}
              opcoes={fontesDoEstudio}
              aoEscolher={fonte => ajustar({ fonteTitulo: fonte || undefined })}
            />
          </CampoForm>
          <CampoForm label="Letra dos textos">
            <Selecao
              value={ajustes.fonteCorpo ?? ''}
              vazio={DO_TEMA}
              opcoes={fontesDoEstudio}
              aoEscolher={fonte => ajustar({ fonteCorpo: fonte || undefined })}
            />
          </CampoForm>
          <CampoForm label="Estilo do título">
            <Selecao
              value={ajustes.estiloTitulo ?? ''}
              vazio="O do tema"
              opcoes={estilosDeTitulo}
              aoEscolher={estilo => ajustar({ estiloTitulo: (estilo as EstiloDoTitulo) || undefined })}
            />
          </CampoForm>
          <Deslizante
            rotulo="Cantos arredondados"
            minimo={0}
            maximo={40}
            valor={contexto.tema.raio}
            aoMudar={raio => ajustar({ raio })}
          />
        </div>
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Moldura">
        <EscolhaDaMoldura deck={deck} contexto={contexto} mudar={mudar} />
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Rodapé">
        <LinhaDeMarcar checked={rodape.logo} aoMudar={logo => mudarRodape({ logo })}>
          Logo da empresa
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={rodape.numero} aoMudar={numero => mudarRodape({ numero })}>
          Número do slide
        </LinhaDeMarcar>
        <CampoForm label="Texto">
          <CampoTexto maxLength={200} value={rodape.texto} aoMudar={texto => mudarRodape({ texto })} />
        </CampoForm>
      </SecaoDoPainel>
    </div>
  )
}

/** As duas cores que tudo segue. */
export function PainelDasCores({ estudio, contexto: { tema } }: Props) {
  const { ajustes } = estudio.deck
  // A plain function called during render, not a component. As a component declared in here it
  // would have a new identity on each render, and React would remount the colour input in the
  // middle of a choice.
  const cor = (chave: 'prim' | 'acento', rotulo: string) => {
    // The label depends on the colour alone, so the many values a colour input can emit while
    // someone drags share cor-prim or cor-acento. Passing undefined removes the override and hands
    // the colour back to the theme.
    const por = (nova: string | undefined) =>
      estudio.mudar(atual => ({ ...atual, ajustes: { ...atual.ajustes, [chave]: nova } }), `cor-${chave}`)
    // The swatch shows the colour in effect, since a colour input needs a value even without an
    // override. The hint and the button to go back depend on ajustes[chave] instead: without an
    // override there is a hint and no button, with one the reverse.
    return (
      <GrupoForm label={rotulo} hint={ajustes[chave] ? undefined : 'Segue o tema e a cor da empresa.'}>
        <div className="flex items-center gap-2">
          <input
            type="color"
            aria-label={rotulo}
            value={tema[chave]}
            onChange={({ target }) => por(target.value)}
            className="alvo-quadrado w-16 cursor-pointer rounded-md border border-slate-300 bg-white p-1"
          />
          {ajustes[chave] && (
            <button
              type="button"
              onClick={() => por(undefined)}
              className="alvo rounded-md px-2 text-sm font-medium text-marca-700 hover:bg-marca-50"
            >
              Voltar à do tema
            </button>
          )}
        </div>
      </GrupoForm>
    )
  }
  return (
    <div className="flex flex-col gap-4">
      {cor('prim', 'Cor principal')}
      {cor('acento', 'Cor de destaque')}
      <p className="text-xs leading-4 text-slate-600">
        Uma cor principal que não se lê no fundo do tema sai um pouco mais escura.
      </p>
    </div>
  )
}
