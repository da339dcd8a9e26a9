/*
 * Draws the side panel for the slide being edited: its layout and variant, background, frame,
 * content position, the conditions under which it is left out, and the presenter's section and
 * notes. It keeps no state of its own: values are read from the studio's current slide, and edits
 * go back as functions handed to mudar, whose result arrives with a later render. Switching the
 * layout and editing the frame are left to callbacks from the parent. The titled section wrapper
 * is shared with the theme panel.
 */
import { LayoutTemplate } from 'lucide-react'
import type { ReactNode } from 'react'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ContextoDoDeck, SlideDoDeck } from '../../apresentacao/tipos'
import { layoutsPorId } from '../../layouts/catalogo'
import { CAMPOS_DE_SUBSTITUICAO } from '../../propostas/campos'
import { EscolhaDoFundo } from '../escolhas/EscolhaDoFundo'
import { MolduraDoSlide, PosicaoDoConteudo } from '../escolhas/painelDaMoldura'
import { mudarSlide } from '../operacoes'
import type { Estudio } from '../useEstudio'

/**
 * Lookup from field key to label, the shape handed to the condition picker as its options. The key
 * is what ends up in soSe; if two fields shared a key, the later label would win.
 */
const CONDICOES = Object.fromEntries(CAMPOS_DE_SUBSTITUICAO.map(({ chave, rotulo }) => [chave, rotulo]))

interface Props {
  estudio: Estudio
  contexto: ContextoDoDeck
  aoTrocarLayout: () => void
  aoEditarMoldura: () => void
}

/**
 * The first section gets neither border nor top padding, so sections can be stacked without a line
 * above the first one.
 */
export const SecaoDoPainel = ({ titulo, children }: { titulo: string; children?: ReactNode }) => (
  <section className="border-slate-200 not-first:border-t not-first:pt-4">
    <h4 className="mb-2 text-sm font-semibold text-slate-900">{titulo}</h4>
    {children}
  </section>
)

export function PainelDoSlide({ estudio, contexto, aoTrocarLayout, aoEditarMoldura }: Props) {
  const { deck, slide, mudar } = estudio
  // An id missing from the catalogue gives undefined: the panel then says 'Layout desconhecido'
  // and hides the variant picker, while the button to choose another layout stays. The picker is
  // also hidden for a single variant or when variantePorContexto is set. An empty slide.variante
  // is shown as the first variant.
  const layout = layoutsPorId.get(slide.layout)
  // Starts from the deck that mudar passes in, not the rendered one. The label joins slide id and
  // changed keys: por({ notas }) on slide s1 gives slide-s1-notas, so keystrokes in one field
  // share a label while another field or slide gets its own. Clearing the condition or the section
  // sends undefined, not an empty string.
  const por = (mudanca: Partial<SlideDoDeck>) =>
    mudar(atual => mudarSlide(atual, slide.id, mudanca), `slide-${slide.id}-${Object.keys(mudanca).join()}`)
  return (
    <div className="flex flex-col gap-5">
      <SecaoDoPainel titulo="Layout">
        <div className="flex flex-col gap-3">
          <p className="text-sm text-slate-700">{layout?.nome ?? 'Layout desconhecido'}</p>
          {layout && layout.variantes.length > 1 && !layout.variantePorContexto && (
            <CampoForm label="Variante">
              <Selecao
                value={slide.variante || layout.variantes[0]!.id}
                opcoes={layout.variantes}
                aoEscolher={variante => por({ variante })}
              />
            </CampoForm>
          )}
          <Botao
            variante="secundario"
            className="self-start"
            icone={<LayoutTemplate aria-hidden size={16} />}
            onClick={aoTrocarLayout}
          >
            Trocar o layout
          </Botao>
        </div>
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Fundo">
        <EscolhaDoFundo fundo={slide.fundo} tema={contexto.tema} aoMudar={fundo => por({ fundo })} />
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Moldura">
        <MolduraDoSlide deck={deck} slide={slide} mudar={mudar} aoEditar={aoEditarMoldura} />
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Posição do conteúdo">
        <PosicaoDoConteudo deck={deck} slide={slide} mudar={mudar} />
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Quando o slide sai">
        <div className="flex flex-col gap-3">
          <GrupoForm label="Apresentação">
            <LinhaDeMarcar checked={slide.oculto} aoMudar={oculto => por({ oculto })}>
              Esconder este slide
            </LinhaDeMarcar>
          </GrupoForm>
          <CampoForm label="Só sai se a proposta disser">
            <Selecao
              value={slide.soSe ?? ''}
              vazio="Sempre"
              opcoes={CONDICOES}
              aoEscolher={soSe => por({ soSe: soSe || undefined })}
            />
          </CampoForm>
        </div>
      </SecaoDoPainel>
      <SecaoDoPainel titulo="Para quem apresenta">
        <div className="flex flex-col gap-3">
          <CampoForm label="Seção">
            <CampoTexto
              maxLength={80}
              value={slide.secao ?? ''}
              aoMudar={secao => por({ secao: secao || undefined })}
            />
          </CampoForm>
          <CampoForm label="Notas" hint="O cliente não as recebe.">
            <CaixaDeTexto rows={5} maxLength={4000} value={slide.notas} aoMudar={notas => por({ notas })} />
          </CampoForm>
        </div>
      </SecaoDoPainel>
    </div>
  )
}
