/*
 * Shows the controls for the one selected element and reports edits as partial fields through
 * mudar, never changing the element itself. DoTipo picks the controls that suit the element's
 * tipo, and the position and size section follows for all types. Sizes are stored as whole tenths:
 * with vezes at 10, the limits given to a number field are in stored units while the user reads
 * millimetres or points. The icon and name helpers are also used by the layer list.
 */
import { Circle, Image, Minus, Tag, Type } from 'lucide-react'
import type { ReactNode } from 'react'
import {
  ALTURA_MAXIMA_DO_TOPO,
  type ElementoDoLayout,
  FONTES_DO_LAYOUT,
  type FonteDoLayout,
  type FormaDoLayout,
  type ImagemDoLayout,
  LARGURA_DA_FAIXA,
  type LinhaDoLayout,
  type SeloDoLayout,
  type TextoDoLayout,
  type Tracejado,
} from '@/data/papel/desenho'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { ALINHAMENTOS, Cor, Deslizante, Escolha, Numero } from '../../editor/controles'
import { NOMES_DAS_FORMAS } from './novosElementos'

/**
 * Typed as a Record over the element types, so a new tipo does not compile until it has an icon
 * here.
 */
export const ICONES: Record<ElementoDoLayout['tipo'], ReactNode> = {
  texto: <Type aria-hidden size={15} />,
  forma: <Circle aria-hidden size={15} />,
  linha: <Minus aria-hidden size={15} />,
  imagem: <Image aria-hidden size={15} />,
  selo: <Tag aria-hidden size={15} />,
}

/**
 * Falls back to the type's label when the element has no name, so an unnamed selo is listed as
 * "Etiqueta".
 */
export const nomeDoElemento = ({ nome, tipo }: ElementoDoLayout): string =>
  nome || { texto: 'Texto', forma: 'Forma', linha: 'Linha', imagem: 'Imagem', selo: 'Etiqueta' }[tipo]

/** Onde a inserção de um texto põe o foco. */
export const ID_DO_TEXTO = 'texto-do-elemento'

/**
 * The rotulo draws the stroke with characters; titulo says the same in words.
 */
const TRACOS: Opcoes<Tracejado> = {
  solido: { rotulo: '——', titulo: 'Contínuo' },
  tracejado: { rotulo: '– –', titulo: 'Tracejado' },
  pontilhado: { rotulo: '···', titulo: 'Pontilhado' },
}
const VERTICAIS = { topo: 'No alto', meio: 'No meio', base: 'Embaixo' }
const ENCAIXES = {
  conter: { rotulo: 'Inteira', titulo: 'A imagem inteira dentro da caixa' },
  cobrir: { rotulo: 'Preencher', titulo: 'Preencher a caixa (corta as sobras)' },
}
/**
 * Object.fromEntries loses the key type, hence the cast. It holds because the keys come straight
 * from FONTES_DO_LAYOUT, so a font added there appears here without further work.
 */
export const NOMES_DAS_FONTES = Object.fromEntries(
  Object.entries(FONTES_DO_LAYOUT).map(([valor, { nome }]) => [valor, nome]),
) as Record<FonteDoLayout, string>
/**
 * Adds 'tema', the choice that follows the paper's own font instead of fixing one on the element.
 */
const FONTES = { tema: 'A do papel', ...NOMES_DAS_FONTES }
/**
 * Feeds only the hint under the text field. Adding a marker here tells the user about it but does
 * not make the paper fill it in.
 */
const MARCADORES = [
  '{{empresa}}',
  '{{empresa.linha}}',
  '{{documento.titulo}}',
  '{{documento.numero}}',
  '{{data}}',
  '{{hora}}',
].join(' ')

const Par = ({ children }: { children: ReactNode }) => <div className="grid grid-cols-2 gap-3">{children}</div>

/**
 * Narrows mudar to the fields of one element type, so a panel cannot send a field that its element
 * lacks.
 */
interface PropsDoTipo<E> {
  elemento: E
  mudar: (campos: Partial<E>) => void
  corDaMarca: string
}

/**
 * Letter size runs from 50 to 720 in stored tenths, that is 5 to 72 pt. The overflow warning
 * depends on sobra, measured on the drawn band, not on anything computed here. A text that belongs
 * to the document does not get the single-line option.
 */
const DoTexto = ({ elemento: e, mudar, corDaMarca, sobra }: PropsDoTipo<TextoDoLayout> & { sobra: boolean }) => (
  <>
    <CampoForm label="Texto" hint={`O papel preenche: ${MARCADORES}`}>
      <CaixaDeTexto id={ID_DO_TEXTO} rows={2} value={e.conteudo} aoMudar={conteudo => mudar({ conteudo })} />
    </CampoForm>
    {sobra && <AvisoEmLinha>O texto não cabe na caixa: aumente-a ou diminua a letra.</AvisoEmLinha>}
    <Par>
      <CampoForm label="Letra">
        <Selecao opcoes={FONTES} value={e.fonte} aoEscolher={fonte => mudar({ fonte })} />
      </CampoForm>
      <Numero
        rotulo="Tamanho"
        sufixo="pt"
        vezes={10}
        passo={5}
        minimo={50}
        maximo={720}
        valor={e.tamanho}
        aoMudar={tamanho => mudar({ tamanho })}
      />
    </Par>
    <Cor rotulo="Cor" corDaMarca={corDaMarca} valor={e.cor} aoMudar={cor => mudar({ cor })} />
    <Escolha rotulo="Alinhamento" opcoes={ALINHAMENTOS} valor={e.alinhar} aoMudar={alinhar => mudar({ alinhar })} />
    <Escolha rotulo="Altura na caixa" opcoes={VERTICAIS} valor={e.vertical} aoMudar={vertical => mudar({ vertical })} />
    <div className="flex flex-wrap gap-x-4">
      <LinhaDeMarcar checked={e.negrito} aoMudar={negrito => mudar({ negrito })}>
        Negrito
      </LinhaDeMarcar>
      <LinhaDeMarcar checked={e.italico} aoMudar={italico => mudar({ italico })}>
        Itálico
      </LinhaDeMarcar>
      <LinhaDeMarcar checked={e.sublinhado} aoMudar={sublinhado => mudar({ sublinhado })}>
        Sublinhado
      </LinhaDeMarcar>
      <LinhaDeMarcar checked={e.caixaAlta} aoMudar={caixaAlta => mudar({ caixaAlta })}>
        Maiúsculas
      </LinhaDeMarcar>
      {!e.obrigatorio && (
        <LinhaDeMarcar checked={e.umaLinha} aoMudar={umaLinha => mudar({ umaLinha })}>
          Uma linha só
        </LinhaDeMarcar>
      )}
    </div>
    <Par>
      <Numero
        rotulo="Entre linhas"
        sufixo="%"
        minimo={80}
        maximo={300}
        passo={5}
        valor={e.alturaLinha}
        aoMudar={alturaLinha => mudar({ alturaLinha })}
      />
      <Numero
        rotulo="Entre letras"
        minimo={-50}
        maximo={500}
        passo={10}
        valor={e.espacoLetras}
        aoMudar={espacoLetras => mudar({ espacoLetras })}
      />
    </Par>
    <Cor
      rotulo="Fundo atrás do texto"
      corDaMarca={corDaMarca}
      semCor
      valor={e.fundo}
      aoMudar={fundo => mudar({ fundo })}
    />
  </>
)

/**
 * Corner radius is offered only for a rectangle. Changing the shape sends just forma, so the
 * stored raio survives and returns if the user goes back to a rectangle. A border may be 0 to 50
 * tenths thick, that is 0 to 5 mm.
 */
const DaForma = ({ elemento: e, mudar, corDaMarca }: PropsDoTipo<FormaDoLayout>) => (
  <>
    <CampoForm label="Forma">
      <Selecao opcoes={NOMES_DAS_FORMAS} value={e.forma} aoEscolher={forma => mudar({ forma })} />
    </CampoForm>
    <Cor
      rotulo="Preenchimento"
      corDaMarca={corDaMarca}
      semCor
      valor={e.preenchimento}
      aoMudar={preenchimento => mudar({ preenchimento })}
    />
    <Cor rotulo="Borda" corDaMarca={corDaMarca} semCor valor={e.borda} aoMudar={borda => mudar({ borda })} />
    <Par>
      <Numero
        rotulo="Espessura da borda"
        sufixo="mm"
        vezes={10}
        minimo={0}
        maximo={50}
        valor={e.espessura}
        aoMudar={espessura => mudar({ espessura })}
      />
      {e.forma === 'retangulo' && (
        <Numero
          rotulo="Cantos"
          sufixo="mm"
          vezes={10}
          passo={5}
          minimo={0}
          maximo={300}
          valor={e.raio}
          aoMudar={raio => mudar({ raio })}
        />
      )}
    </Par>
    <Escolha rotulo="Traço" opcoes={TRACOS} valor={e.tracejado} aoMudar={tracejado => mudar({ tracejado })} />
  </>
)

/**
 * The colour control may hand back null for "no colour", but a line must keep one, so null becomes
 * the grey '#94a3b8'. The cast only widens the type to what the control expects. Thickness starts
 * at 3 tenths, 0.3 mm, so the line cannot be reduced to nothing, unlike the border of a shape.
 */
const DaLinha = ({ elemento: e, mudar, corDaMarca }: PropsDoTipo<LinhaDoLayout>) => (
  <>
    <Cor
      rotulo="Cor"
      corDaMarca={corDaMarca}
      semCor
      valor={e.cor as string | null}
      aoMudar={cor => mudar({ cor: cor ?? '#94a3b8' })}
    />
    <Numero
      rotulo="Espessura"
      sufixo="mm"
      vezes={10}
      minimo={3}
      maximo={50}
      valor={e.espessura}
      aoMudar={espessura => mudar({ espessura })}
    />
    <Escolha rotulo="Traço" opcoes={TRACOS} valor={e.tracejado} aoMudar={tracejado => mudar({ tracejado })} />
    <p className="text-sm text-slate-600">Para uma linha em pé, gire 90° (Posição e tamanho).</p>
  </>
)

/**
 * A logo has no replace button because its picture comes from the company issuing the paper, not
 * from this drawing. For other images aoTrocar only opens the file picker; the new picture arrives
 * later as a changed element. Fit, corners and background apply to both kinds.
 */
const DaImagem = ({
  elemento: e,
  mudar,
  corDaMarca,
  aoTrocar,
}: PropsDoTipo<ImagemDoLayout> & { aoTrocar: () => void }) => (
  <>
    {e.origem === 'logo' ? (
      <p className="text-sm text-slate-600">
        É o logo da <b>empresa que emite o papel</b> — muda sozinho de empresa para empresa. Troca-se em Administração →
        Identidade Visual ou Empresas.
      </p>
    ) : (
      <Botao variante="secundario" onClick={aoTrocar}>
        Trocar a imagem
      </Botao>
    )}
    <Escolha rotulo="Encaixe" opcoes={ENCAIXES} valor={e.ajuste} aoMudar={ajuste => mudar({ ajuste })} />
    <Numero
      rotulo="Cantos"
      sufixo="mm"
      vezes={10}
      passo={5}
      minimo={0}
      maximo={300}
      valor={e.raio}
      aoMudar={raio => mudar({ raio })}
    />
    <Cor
      rotulo="Fundo atrás da imagem"
      corDaMarca={corDaMarca}
      semCor
      valor={e.fundo}
      aoMudar={fundo => mudar({ fundo })}
    />
  </>
)

/**
 * Takes no corDaMarca, since it has no colour control: the paper itself chooses the label's
 * colour. Size goes from 50 to 200 stored tenths, 5 to 20 pt.
 */
const DoSelo = ({ elemento: e, mudar }: Omit<PropsDoTipo<SeloDoLayout>, 'corDaMarca'>) => (
  <>
    <p className="text-sm text-slate-600">
      É a etiqueta de cada papel ("Uso interno", "1ª via", "Assinado"), com a cor que o próprio papel escolhe. Some
      sozinha nos papéis que não têm etiqueta.
    </p>
    <Escolha
      rotulo="Posição na caixa"
      opcoes={ALINHAMENTOS}
      valor={e.alinhar}
      aoMudar={alinhar => mudar({ alinhar })}
    />
    <Deslizante
      rotulo="Tamanho"
      sufixo="pt"
      vezes={10}
      passo={5}
      minimo={50}
      maximo={200}
      valor={e.tamanho}
      aoMudar={tamanho => mudar({ tamanho })}
    />
  </>
)

/**
 * Shared by the four fields measured in tenths of a millimetre. Rotation and opacity must not use
 * it, as they are stored in the unit shown.
 */
const MM = { sufixo: 'mm', vezes: 10, passo: 5 }

/**
 * The limits let an element hang over an edge but keep a strip of its unrotated box inside the
 * band. With w at 200, x may go down to 10 - 200 = -190, leaving 10 tenths, 1 mm, visible;
 * vertically the strip is 0.5 mm. Math.max stops the upper limit of y from going negative: a
 * height of 300 gives 295, a height of 3 gives 0. Locking disables position, size and rotation,
 * while opacity and the lock itself stay editable.
 */
const PosicaoETamanho = ({
  elemento: e,
  mudar,
  alturaDaFaixa,
}: {
  elemento: ElementoDoLayout
  mudar: (campos: Partial<ElementoDoLayout>) => void
  alturaDaFaixa: number
}) => (
  <details open className="border-t border-slate-200 pt-3">
    <summary className="mb-3 cursor-pointer text-sm font-medium text-slate-900">Posição e tamanho</summary>
    <div className="flex flex-col gap-3">
      <Par>
        <Numero
          {...MM}
          rotulo="X (da esquerda)"
          minimo={10 - e.w}
          maximo={LARGURA_DA_FAIXA - 10}
          disabled={e.travado}
          valor={e.x}
          aoMudar={x => mudar({ x })}
        />
        <Numero
          {...MM}
          rotulo="Y (do topo)"
          minimo={5 - e.h}
          maximo={Math.max(alturaDaFaixa, 5) - 5}
          disabled={e.travado}
          valor={e.y}
          aoMudar={y => mudar({ y })}
        />
        <Numero
          {...MM}
          rotulo="Largura"
          minimo={10}
          maximo={LARGURA_DA_FAIXA}
          disabled={e.travado}
          valor={e.w}
          aoMudar={w => mudar({ w })}
        />
        <Numero
          {...MM}
          rotulo="Altura"
          minimo={5}
          maximo={ALTURA_MAXIMA_DO_TOPO}
          disabled={e.travado}
          valor={e.h}
          aoMudar={h => mudar({ h })}
        />
        <Numero
          rotulo="Girar"
          sufixo="°"
          minimo={-180}
          maximo={180}
          disabled={e.travado}
          valor={e.rot}
          aoMudar={rot => mudar({ rot })}
        />
        <Numero
          rotulo="Opacidade"
          sufixo="%"
          passo={5}
          minimo={0}
          maximo={100}
          valor={e.opacidade}
          aoMudar={opacidade => mudar({ opacidade })}
        />
      </Par>
      <LinhaDeMarcar checked={e.travado} aoMudar={travado => mudar({ travado })}>
        Travar (não arrasta nem apaga por acidente)
      </LinhaDeMarcar>
    </div>
  </details>
)

/**
 * The contract with the band editor. The element is read-only here, and its current values come
 * back through this same prop after an edit.
 */
interface Props {
  elemento: ElementoDoLayout
  alturaDaFaixa: number
  corDaMarca: string
  /** O texto não cabe na caixa, nem diminuído. */
  sobra: boolean
  /**
   * Send only the fields that changed. The editor builds its undo group from their names, so extra
   * fields would split or join undo steps wrongly.
   */
  mudar: (campos: Partial<ElementoDoLayout>) => void
  aoTrocarImagem: () => void
}

/**
 * Switching on tipo narrows the element, which lets each panel receive its exact type without a
 * cast. A new tipo needs its own case here, or its panel shows only the position and size section.
 */
function DoTipo({ elemento, corDaMarca, sobra, mudar, aoTrocarImagem }: Props) {
  switch (elemento.tipo) {
    case 'texto':
      return <DoTexto elemento={elemento} corDaMarca={corDaMarca} mudar={mudar} sobra={sobra} />
    case 'forma':
      return <DaForma elemento={elemento} corDaMarca={corDaMarca} mudar={mudar} />
    case 'linha':
      return <DaLinha elemento={elemento} corDaMarca={corDaMarca} mudar={mudar} />
    case 'imagem':
      return <DaImagem elemento={elemento} corDaMarca={corDaMarca} mudar={mudar} aoTrocar={aoTrocarImagem} />
    case 'selo':
      return <DoSelo elemento={elemento} mudar={mudar} />
  }
}

/**
 * The editor mounts this with the element's id as key, so selecting another element creates a
 * fresh panel and no half-typed value carries over. The badge marks elements that belong to the
 * document, which can be moved and formatted but not removed.
 */
export const PainelDoElemento = (props: Props) => (
  <div className="flex flex-col gap-3">
    <h3 className="flex flex-wrap items-center gap-2 text-sm font-semibold text-slate-900">
      {ICONES[props.elemento.tipo]}
      {nomeDoElemento(props.elemento)}
      {props.elemento.obrigatorio && (
        <Selo tom="info" title="Campo do documento: pode mover e formatar, não pode sair do papel">
          do documento
        </Selo>
      )}
    </h3>
    <DoTipo {...props} />
    <PosicaoETamanho elemento={props.elemento} mudar={props.mudar} alturaDaFaixa={props.alturaDaFaixa} />
  </div>
)
